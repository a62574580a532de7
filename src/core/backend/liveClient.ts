import { RealtimeClient } from '@supabase/realtime-js';
import { SUPABASE_PUBLISHABLE_KEY, SUPABASE_URL, supabase } from './client';

export const live = new RealtimeClient(`${SUPABASE_URL.replace(/^http/, 'ws')}/realtime/v1`, {
  params: { apikey: SUPABASE_PUBLISHABLE_KEY },
  accessToken: async () =>
    (await supabase.auth.getSession()).data.session?.access_token ?? SUPABASE_PUBLISHABLE_KEY,
});

// An open channel goes on with the renewed token, and ends with its user's.
supabase.auth.onAuthStateChange((event, session) => {
  if (event === 'TOKEN_REFRESHED' || event === 'SIGNED_IN') void live.setAuth(session?.access_token);
  else if (event === 'SIGNED_OUT') void live.setAuth();
});
