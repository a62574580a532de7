import { Hono } from 'hono';
import type { Caller, Database } from '../database.ts';

export function restRoutes(db: Database, callerOf: (request: Request) => Promise<Caller>): Hono {
  const app = new Hono();
  app.all('/*', async context => {
    await db.as(await callerOf(context.req.raw), tx => tx.query('select 1'));
    return context.json({ code: 'PGRST000', message: 'Not ready', details: null, hint: null }, 503);
  });
  return app;
}
