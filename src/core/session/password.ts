export const SHORTEST_PASSWORD = 6;

/** What the accounts table holds in place of a password; the authentication service alone keeps the real one. */
export const PASSWORD_MARKER = '[HYMNSXZSO_GWBJODJF_SIER]';
