/**
 * Turns the raw branding value of a school into a complete config and puts it on the page.
 * `resolveBrandingConfig` accepts an unknown value and fills what is missing or unusable from the
 * defaults. The colours it lets through have six digits, which `legibleColour` relies on when it
 * cuts a colour into channels. `applyBrandingToDocument` writes title, CSS variables and icon,
 * with the colours as they were chosen, not darkened.
 */
export interface BrandingConfig {
  appName: string;
  appTagline: string;
  appDescription: string;
  logoUrl: string;
  faviconUrl: string;
  /** "#" and six hexadecimal digits. */
  primaryColor: string;
  secondaryColor: string;
  printFooter: string;
  printWatermark: string;
  poweredBy: string;
}

export const DEFAULT_BRANDING: BrandingConfig = {
  appName: 'TaviNelo',
  appTagline: 'Enterprise Portal',
  appDescription: 'Sistem Informasi Akademik Sekolah',
  logoUrl: '',
  faviconUrl: '',
  primaryColor: '#2563eb',
  secondaryColor: '#06b6d4',
  printFooter: '',
  printWatermark: '',
  poweredBy: 'TaviNelo Platform',
};

export interface ResolvedBranding {
  config: BrandingConfig;
  isCustom: boolean;
}

const colour = (value: unknown, fallback: string): string => {
  const text = typeof value === 'string' ? value.trim() : '';
  return /^#[0-9a-f]{6}$/i.test(text) ? text : fallback;
};

/** The school's overrides on top of the defaults, field by field. */
export function resolveBrandingConfig(whiteLabel: unknown): ResolvedBranding {
  // Null, plain text and an empty object all end here. The result holds the shared defaults object
  // itself, so callers must not modify it.
  if (!whiteLabel || typeof whiteLabel !== 'object' || Object.keys(whiteLabel).length === 0) {
    return { config: DEFAULT_BRANDING, isCustom: false };
  }
  const values = whiteLabel as Record<string, unknown>;
  // An empty text counts as absent: `powered_by: ''` brings the default back instead of hiding the
  // line. Numbers become text.
  const text = (key: string, fallback: string) => (values[key] ? String(values[key]) : fallback);
  const name = typeof values.app_name === 'string' ? values.app_name.trim() : '';
  const config: BrandingConfig = {
    appName: name || DEFAULT_BRANDING.appName,
    appTagline: text('app_tagline', DEFAULT_BRANDING.appTagline),
    appDescription: text('app_description', DEFAULT_BRANDING.appDescription),
    logoUrl: text('logo_url', ''),
    faviconUrl: text('favicon_url', ''),
    primaryColor: colour(values.primary_color, DEFAULT_BRANDING.primaryColor),
    secondaryColor: colour(values.secondary_color, DEFAULT_BRANDING.secondaryColor),
    printFooter: text('print_footer', ''),
    printWatermark: text('print_watermark', ''),
    poweredBy: text('powered_by', DEFAULT_BRANDING.poweredBy),
  };
  // A tagline, description or print text of its own doesn't make a school custom: only name, logo,
  // icon and colours do.
  const isCustom =
    config.appName !== DEFAULT_BRANDING.appName ||
    Boolean(config.logoUrl || config.faviconUrl) ||
    hasOwnColours(config);
  return { config, isCustom };
}

/**
 * `colour` keeps the case as typed, so both are compared in lower case, as the defaults are
 * written.
 */
export function hasOwnColours(config: BrandingConfig): boolean {
  return (
    config.primaryColor.toLowerCase() !== DEFAULT_BRANDING.primaryColor ||
    config.secondaryColor.toLowerCase() !== DEFAULT_BRANDING.secondaryColor
  );
}

/** Luminance at which a colour still stands out from white as text does. */
const DARK_ENOUGH = 0.16;

function luminance(channels: readonly number[]): number {
  const [red = 0, green = 0, blue = 0] = channels.map(channel => {
    const share = channel / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** A school's colour, darkened until it can be read on white, and white on it. */
export function legibleColour(colour: string): string {
  let channels = [1, 3, 5].map(at => Number.parseInt(colour.slice(at, at + 2), 16));
  // Scaling the three channels alike roughly keeps the hue. White goes from 255 to 242, 229 and on
  // to 107, which is '#6b6b6b'. Rounding down makes each channel above zero fall with every round,
  // so the loop ends.
  while (luminance(channels) > DARK_ENOUGH) channels = channels.map(channel => Math.floor(channel * 0.95));
  // A channel below 16 has one digit and needs the zero: 8 becomes '08', as in '#826a08'.
  return `#${channels.map(channel => channel.toString(16).padStart(2, '0')).join('')}`;
}

export function applyBrandingToDocument(config: BrandingConfig): void {
  document.title = `${config.appName} | ${config.appDescription}`;
  const { style } = document.documentElement;
  style.setProperty('--brand-primary', config.primaryColor);
  style.setProperty('--brand-secondary', config.secondaryColor);
  let icon = document.querySelector<HTMLLinkElement>('link[rel="icon"]');
  if (!icon) {
    icon = document.createElement('link');
    icon.rel = 'icon';
    document.head.append(icon);
  }
  // Set on each call, so a school that removes its icon and logo gets the app's own picture back.
  icon.href = config.faviconUrl || config.logoUrl || '/pwa-192x192.png';
}
