// Served as /game-backend.js, with the installation's settings: tells the static games where the school's backend is.
const { SUPABASE_URL, SUPABASE_PUBLISHABLE_KEY } = INSTALLATION;
if (!localStorage.getItem('supabaseUrl') || !localStorage.getItem('supabaseKey')) {
  localStorage.setItem('supabaseUrl', SUPABASE_URL || location.origin);
  localStorage.setItem('supabaseKey', SUPABASE_PUBLISHABLE_KEY);
}
if (self.supabase?.createClient && !self._supabase) {
  self._supabase = self.supabase.createClient(
    localStorage.getItem('supabaseUrl'),
    localStorage.getItem('supabaseKey'),
  );
}
