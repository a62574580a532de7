import type { Caller } from './caller.ts';

/** As much of a database as the functions use: the embedded one and a hosted project's both offer it. */
export interface Transaction {
  query<Row>(sql: string, values?: unknown[]): Promise<{ rows: Row[]; affectedRows?: number }>;
}

export interface Records {
  /** One transaction with the caller's role and claims. */
  as<T>(caller: Caller, work: (tx: Transaction) => Promise<T>): Promise<T>;
}

/** The caller's account as the database judges it; blocked accounts count as none. */
export interface Account {
  username: string;
  id_sekolah: string;
  peran: string[];
}

export interface FunctionCall {
  caller: Caller;
  account: Account | null;
  /** Whatever the visitor sent: check it before use. */
  body: Record<string, unknown>;
  /** Where the request came from, to slow down guessing. */
  address: string;
  /** Refuses a visitor who asks for the same thing more than `times` within so many seconds. */
  limit(times: number, seconds: number): void;
  db: Records;
}

/** Answers a call with a value for JSON, or throws `Refused`. */
export type ServerFunction = (call: FunctionCall) => Promise<unknown>;

export class Refused extends Error {
  constructor(
    message: string,
    readonly status: 400 | 401 | 403 | 404 | 409 | 429 = 400,
  ) {
    super(message);
  }
}

export function requireAccount(call: FunctionCall): Account {
  if (!call.account) throw new Refused('Sesi login tidak valid. Silakan login kembali.', 401);
  return call.account;
}

/** Refuses callers who are in none of the groups or don't reach the school. Without a group only owners pass. */
export async function requireGroup(
  call: FunctionCall,
  school: string,
  ...groups: string[]
): Promise<Account> {
  const account = requireAccount(call);
  await call.db.as(call.caller, tx =>
    tx.query('select akses.tuntut($1, variadic $2::text[])', [school, groups]),
  );
  return account;
}

/** For functions that change or send something: the demo account may not. */
export async function requireWriter(
  call: FunctionCall,
  school: string,
  ...groups: string[]
): Promise<Account> {
  const account = await requireGroup(call, school, ...groups);
  await call.db.as(call.caller, tx => tx.query('select akses.tuntut_tulis()'));
  return account;
}
