import type { Plugin } from 'vite';
import { SESSION_KEYS } from '../src/core/session/sessionRecord.ts';

/** Runs in the page before anything else: on a slow phone the answer is there when the application is. */
const ask = (backend: string, apikey: string, userKey: string) => {
  if (location.pathname !== '/presensi') return;
  try {
    const host = new URL(backend || location.origin).hostname.split('.')[0];
    const session = JSON.parse(localStorage.getItem(`sb-${host}-auth-token`)!);
    const { id_sekolah, username, nama } = JSON.parse(localStorage.getItem(userKey)!);
    if (session.expires_at * 1000 < Date.now() + 10_000) return;
    const question = new URLSearchParams({
      p_id_sekolah: id_sekolah,
      p_username: username,
      p_nama: nama || username,
    });
    const answer = fetch(`${backend}/rest/v1/rpc/presensi_awal?${question}`, {
      headers: { apikey, Authorization: `Bearer ${session.access_token}` },
    }).then(
      reply => (reply.ok ? reply.json() : null),
      () => null,
    );
    Object.assign(window, { firstRoll: { username, answer } });
  } catch {
    // Nobody is signed in here.
  }
};

/** Asks what a teacher's first roll needs while the libraries are still on their way. */
export const askAhead = (settings: { SUPABASE_URL: string; SUPABASE_PUBLISHABLE_KEY: string }): Plugin => ({
  name: 'ask-ahead',
  transformIndexHtml: {
    order: 'post',
    handler(html, { path }) {
      if (path !== '/index.html') return;
      const values = [settings.SUPABASE_URL, settings.SUPABASE_PUBLISHABLE_KEY, SESSION_KEYS.user];
      const script = `<script>(${ask})(${values.map(value => JSON.stringify(value))})</script>`;
      return html.replace('</title>', `</title>\n    ${script}`);
    },
  },
});
