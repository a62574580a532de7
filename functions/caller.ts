export type Role = 'anon' | 'authenticated' | 'service_role';

/** Who asks: the database role and the claims of the verified token (`sub` is the auth user's id). */
export interface Caller {
  role: Role;
  claims: Record<string, unknown>;
  /** Where the request came from, for procedures that visitors may call. */
  address?: string;
}

export const ANONYMOUS: Caller = { role: 'anon', claims: { role: 'anon' } };
export const SERVICE: Caller = { role: 'service_role', claims: { role: 'service_role' } };

/** Starts a transaction in a caller's name, with the values of `callValues`. */
export const CALL_AS =
  "select set_config('request.jwt.claims', $1, true), set_config('request.headers', $2, true), set_config('role', $3, true)";
export const callValues = ({ role, claims, address }: Caller): string[] => [
  JSON.stringify(claims),
  JSON.stringify({ 'x-forwarded-for': address }),
  role,
];

export class TokenRefused extends Error {
  constructor(
    message: string,
    readonly expired: boolean,
  ) {
    super(message);
  }
}
