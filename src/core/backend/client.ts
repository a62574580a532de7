import { createClient } from '@supabase/supabase-js';
import { settings } from '../settings';
import type { Database } from './database.types';

const pageOrigin = typeof location === 'undefined' ? 'http://localhost' : location.origin;

export const SUPABASE_URL = settings.SUPABASE_URL || pageOrigin;
export const SUPABASE_PUBLISHABLE_KEY = settings.SUPABASE_PUBLISHABLE_KEY;

export const supabase = createClient<Database>(SUPABASE_URL, SUPABASE_PUBLISHABLE_KEY);
