/*
 * Settles the backend's address and key; without a configured address, the page's origin serves.
 */
import { settings } from '../settings';

const pageOrigin = typeof location === 'undefined' ? 'http://localhost' : location.origin;

export const SUPABASE_URL = settings.SUPABASE_URL || pageOrigin;
export const SUPABASE_PUBLISHABLE_KEY = settings.SUPABASE_PUBLISHABLE_KEY;
