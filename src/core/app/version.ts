/** The running version, as users read it. A new one announces its release notes once on every device. */
export const CURRENT_VERSION = '2.2.0';
