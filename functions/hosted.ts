/** The server functions on a hosted project: the code that answers on this machine too, over the project's database and logins. */
import process from 'node:process';
import { Hono } from 'hono';
import { cors } from 'hono/cors';
import postgres from 'postgres';
import { ANONYMOUS, CALL_AS, type Caller, callValues, TokenRefused } from './caller.ts';
import type { Records } from './frame.ts';
import { functionRoutes, OWN_FUNCTIONS } from './routes.ts';

declare const Deno: { serve(answer: (request: Request) => Response | Promise<Response>): unknown };

const { SUPABASE_DB_URL = '', SUPABASE_URL = '' } = process.env;

const sql = postgres(SUPABASE_DB_URL, {
  max: 3,
  idle_timeout: 20,
  // As the embedded database takes and gives them.
  types: {
    bigint: { to: 20, from: [20], serialize: String, parse: Number },
    json: {
      to: 114,
      from: [114, 3802],
      serialize: (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value)),
      parse: JSON.parse,
    },
  },
});

const db: Records = {
  as: async (caller, work) => {
    const result = await sql.begin(async tx => {
      await tx.unsafe(CALL_AS, callValues(caller));
      return {
        value: await work({
          query: async <Row>(text: string, values: unknown[] = []) => {
            const rows = await tx.unsafe(text, values as never[]);
            return { rows: [...rows] as Row[], affectedRows: rows.count };
          },
        }),
      };
    });
    return result.value;
  },
};

/** The project's own login service says whose token this is. */
async function callerOf(request: Request): Promise<Caller> {
  const apikey = request.headers.get('apikey') ?? '';
  const bearer = /^Bearer\s+(\S+)\s*$/i.exec(request.headers.get('authorization') ?? '')?.[1];
  if (!bearer || bearer === apikey) return ANONYMOUS;
  const answer = await fetch(`${SUPABASE_URL}/auth/v1/user`, {
    headers: { apikey, authorization: `Bearer ${bearer}` },
  });
  if (!answer.ok) throw new TokenRefused('Invalid JWT', false);
  const { id } = (await answer.json()) as { id: string };
  return { role: 'authenticated', claims: { sub: id, role: 'authenticated' } };
}

const app = new Hono();
app.use(cors({ origin: '*' }));
app.route(
  '/',
  // The last entry is the one that the project's own gateway wrote.
  functionRoutes(
    db,
    callerOf,
    context => context.req.header('x-forwarded-for')?.split(',').at(-1)?.trim() ?? '',
    OWN_FUNCTIONS,
  ),
);
Deno.serve(request => app.fetch(request));
