// Loaded by the static games after /installation.js: tells them where the school's backend is.
(() => {
  const { SUPABASE_URL, SUPABASE_PUBLISHABLE_KEY } = self.INSTALLATION;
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
})();
