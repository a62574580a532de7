/**
 * Settings of the installation, read from the environment when the page is built.
 * Only the names listed here ever reach the page: server secrets live beside them in the same environment.
 */
export const SETTING_DEFAULTS = {
  /** Empty: the page's own origin, as with the local backend. */
  SUPABASE_URL: '',
  SUPABASE_PUBLISHABLE_KEY: 'sb_publishable_local_development_key_000000000',
  LOGIN_EMAIL_DOMAIN: 'akun.internal',
  DEMO_PASSWORD: '',
  PUBLIC_APP_URL: '',
  TURNSTILE_SITE_KEY: '',
  TURNSTILE_HOST: '',
  TURNSTILE_PREVIEW_SUFFIX: '',
  FCM_API_KEY: '',
  FCM_AUTH_DOMAIN: '',
  FCM_PROJECT_ID: '',
  FCM_STORAGE_BUCKET: '',
  FCM_SENDER_ID: '',
  FCM_APP_ID: '',
  FCM_VAPID_KEY: '',
  FCM_SCRIPT_URL: 'https://www.gstatic.com/firebasejs/10.12.0',
  WEB_PUSH_PUBLIC_KEY: '',
  HOLIDAY_API_URL: '',
  /** Without a slash at its end. The local backend signs identities for it with GAME_PORTAL_SIGNING_SECRET. */
  GAME_PORTAL_URL: '',
  WHATSAPP_CHAT_URL: 'https://wa.me',
  WHATSAPP_SHARE_URL: 'https://api.whatsapp.com/send',
  PRINT_FONT_URL: 'https://fonts.googleapis.com/css2?family=Inter:wght@400..900&display=swap',
  BANNER_TUTORIAL_LINKS: '[]',
  /** Road-map tiles with {x}, {y} and {z}. Empty: maps stand without roads. */
  MAP_TILE_URL: '',
  /** Where a school stands that has not set its own point yet. */
  DEFAULT_SCHOOL_POINT: '-6.175392,106.827153',
  VIDEO_HOSTS: 'youtu.be,youtube.com,m.youtube.com',
  VIDEO_EMBED_URL: 'https://www.youtube-nocookie.com/embed',
  MADRASAH_KEYWORDS: '',
  /** Opens the locked rows of the templates that people fill in. */
  SHEET_PROTECTION_PASSWORD: '',
  /** On the executive summary of a school whose name nobody has entered. */
  FALLBACK_SCHOOL_NAME: 'Sekolah',
  /** Where schools find the keys of their payment gateway. */
  GATEWAY_DASHBOARD_URLS:
    '{"midtrans":"https://dashboard.midtrans.com","tripay":"https://tripay.co.id/member"}',
  /** School id → "SD", "SMP" or "SMA", for schools that neither their classes nor their names place. */
  JENJANG_BY_SEKOLAH: '{"DEMO_99":"SMA"}',
} as const;

type Settings = Record<keyof typeof SETTING_DEFAULTS, string>;

export function readSettings(env: Record<string, string | undefined>): Settings {
  const entries = Object.entries(SETTING_DEFAULTS).map(([name, fallback]) => [name, env[name] ?? fallback]);
  return Object.fromEntries(entries) as Settings;
}

declare const __SETTINGS__: Settings | undefined;

export const settings: Settings = typeof __SETTINGS__ === 'undefined' ? readSettings({}) : __SETTINGS__;
