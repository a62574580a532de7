import { Hono } from 'hono';
import { html } from 'hono/html';
import { readPlayer } from '../../functions/game-portal-token.ts';

/** Where the stand-in for the game portal receives its players. */
export const GAME_PORTAL_PAGE = '/api/portal-game';

/** Plays the school's game portal where none is connected: it greets whoever brings a signed identity. */
export function gamePortalPage(): Hono {
  const app = new Hono();
  app.get('*', context => {
    const player = readPlayer(context.req.query('token') ?? '');
    return context.html(
      html`<!doctype html>
        <html lang="id">
          <meta charset="utf-8" />
          <meta name="viewport" content="width=device-width, initial-scale=1" />
          <title>Simulasi Portal Game</title>
          <body style="margin: 0; display: grid; place-content: center; min-height: 100vh; padding: 1.5rem; color: #152033; font: 16px/1.5 system-ui, sans-serif; text-align: center">
            <h1>${player ? `Halo, ${player.nama ?? player.username}!` : 'Identitas tidak dikenali'}</h1>
            <p>
              ${
                player
                  ? 'Anda masuk tanpa kata sandi. Game kelas terbuka di sini setelah portal sekolah dihubungkan.'
                  : 'Buka portal ini dari TaviNelo.'
              }
            </p>
          </body>
        </html>`,
      player ? 200 : 403,
    );
  });
  return app;
}
