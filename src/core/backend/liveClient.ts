import { RealtimeClient } from '@supabase/realtime-js';
import { SUPABASE_PUBLISHABLE_KEY, SUPABASE_URL } from './address';
import { accessToken, supabase } from './client';

export const live = new RealtimeClient(`${SUPABASE_URL.replace(/^http/, 'ws')}/realtime/v1`, {
  params: { apikey: SUPABASE_PUBLISHABLE_KEY },
  accessToken: async () => (await accessToken()) ?? SUPABASE_PUBLISHABLE_KEY,
});

// An open channel goes on with the renewed token, and ends with its user's.
supabase.auth.onAuthStateChange((event, session) => {
  if (event === 'TOKEN_REFRESHED' || event === 'SIGNED_IN') void live.setAuth(session?.access_token);
  else if (event === 'SIGNED_OUT') void live.setAuth();
});
