import { formatLongDate } from '../lib/dates';
import { escapeHtml } from '../lib/html';
import { type MasterKopConfig, signedAt, titleOfHead } from '../lib/letterhead';
import { type LetterheadPart, letterheadLines } from './letterheadLines';

const FONT = "font-family:Inter,'Inter Variable',Arial,sans-serif";
const INK = '#0f172a';
/** To be filled in by hand. */
export const DOTTED_LINE = '.'.repeat(47);

const KEPT_MARKUP = /(<br\s*\/?>|<\/?(?:b|strong|i|em)>|&(?:bull|amp|copy|nbsp);|\r?\n)/i;

/** Escapes a title or subtitle but for line breaks and simple emphasis. */
function limitedMarkup(text: string): string {
  return text
    .split(KEPT_MARKUP)
    .map((part, index) => (index % 2 === 0 ? escapeHtml(part) : part.endsWith('\n') ? '<br>' : part))
    .join('');
}

/** An image source that can only be an image: an uploaded one, or an address on the web. */
function imageSource(value: string | null | undefined): string {
  const source = (value ?? '').trim();
  if (!source) return '';
  if (source.startsWith('data:image/')) return source.replace(/["'<>]/g, '');
  try {
    const { href, protocol } = new URL(source, location.origin);
    return /^https?:$/.test(protocol) ? escapeHtml(href) : '';
  } catch {
    return '';
  }
}

export interface KopOptions {
  title?: string;
  /** Line breaks and simple emphasis (b, strong, i, em) are kept. */
  subtitle?: string;
  /** Smaller title and subtitle. */
  compact?: boolean;
  /** All sizes for a miniature of the page. */
  previewMode?: boolean;
  /** False: no rule under the letterhead. */
  border?: boolean;
}

/** Pixels. */
export const LETTERHEAD = {
  logoColumn: 72,
  logo: 65,
  textSide: 8,
  type: { baris1: 11, baris2: 12, nama: 16, alamat: 9.5, kontak: 9 },
  double: '3.5px double',
  single: '2px solid',
  aboveRule: 6,
  belowRule: 9,
  belowBanner: 8,
  title: 16,
  titleCompact: 14,
  subtitle: 11,
  subtitleCompact: 9.5,
  aboveTitle: 4,
  belowTitle: 8,
};

const MINIATURE: typeof LETTERHEAD = {
  logoColumn: 38,
  logo: 36,
  textSide: 4,
  type: { baris1: 8.5, baris2: 9.5, nama: 11.5, alamat: 7.5, kontak: 7 },
  double: '2px double',
  single: '1.5px solid',
  aboveRule: 3,
  belowRule: 5,
  belowBanner: 4,
  title: 10,
  titleCompact: 10,
  subtitle: 7.5,
  subtitleCompact: 7.5,
  aboveTitle: 2,
  belowTitle: 4,
};

const CAPITALS = 'line-height:1.2;letter-spacing:.04em;text-transform:uppercase';
const LINE_LOOKS: Record<LetterheadPart, string> = {
  baris1: `${CAPITALS};font-weight:700;color:#1e293b`,
  baris2: `${CAPITALS};font-weight:800;color:${INK}`,
  nama: `${CAPITALS};font-weight:900;color:${INK}`,
  alamat: 'line-height:1.25;color:#334155',
  kontak: 'line-height:1.25;color:#64748b',
};

/** The letterhead at the top of every printed document, with the document's title under it. */
export function generateMasterKopHtml(kop: MasterKopConfig, options: KopOptions = {}): string {
  const size = options.previewMode ? MINIATURE : LETTERHEAD;
  const banner = kop.mode === 'banner' ? imageSource(kop.bannerUrl) : '';
  return (
    (banner ? bannerBlock(kop, banner, size, options) : composedBlock(kop, size, options)) +
    titleBlock(size, options)
  );
}

function titleBlock(size: typeof LETTERHEAD, { title, subtitle, compact }: KopOptions): string {
  if (!title) return '';
  const titleSize = compact ? size.titleCompact : size.title;
  const subtitleSize = compact ? size.subtitleCompact : size.subtitle;
  const second = subtitle
    ? `<p style="margin:0;font-size:${subtitleSize}px;font-weight:500;color:#64748b">${limitedMarkup(subtitle)}</p>`
    : '';
  return `<div style="${FONT};text-align:center;margin:${size.aboveTitle}px 0 ${size.belowTitle}px">
<h1 style="margin:0 0 1px;font-size:${titleSize}px;font-weight:800;letter-spacing:.5px;text-transform:uppercase;text-decoration:underline;color:${INK}">${escapeHtml(title)}</h1>
${second}</div>`;
}

function bannerBlock(
  kop: MasterKopConfig,
  source: string,
  size: typeof LETTERHEAD,
  { previewMode }: KopOptions,
): string {
  // The miniature's sheet has 12 px of margin; on paper the margins belong to the document.
  const reach =
    previewMode && kop.bannerWidthMode === 'edge'
      ? 'width:calc(100% + 24px);max-width:none;margin:0 -12px'
      : 'width:100%';
  return `<div class="master-kop-banner-wrapper" style="width:100%;margin:0 0 ${size.belowBanner}px;text-align:center;overflow:hidden;break-inside:avoid">
<img src="${source}" alt="Kop Surat" style="display:block;height:auto;${reach}">
</div>`;
}

function composedBlock(kop: MasterKopConfig, size: typeof LETTERHEAD, { border }: KopOptions): string {
  const left = imageSource(kop.kopUrl);
  const right = imageSource(kop.kopUrl2);
  const hasLogos = Boolean(left || right);
  const rule =
    border === false || kop.garisPembatas === 'none'
      ? null
      : kop.garisPembatas === 'single'
        ? size.single
        : size.double;

  const logoColumn = (source: string, label: string) => {
    if (!hasLogos) return '';
    const image = source
      ? `<img src="${source}" alt="${label}" style="max-width:${size.logo}px;max-height:${size.logo}px;width:auto;height:auto;object-fit:contain">`
      : '';
    return `<div style="flex:0 0 ${size.logoColumn}px;display:flex;justify-content:center;align-items:center">${image}</div>`;
  };
  const lines = letterheadLines(kop).map(
    ([part, text]) =>
      `<div style="font-size:${size.type[part]}px;margin-bottom:1px;${LINE_LOOKS[part]}">${escapeHtml(text)}</div>`,
  );
  const ruleStyle = rule ? `border-bottom:${rule} ${INK};` : '';
  return `<div class="master-kop-builder-wrapper" style="${FONT};display:flex;justify-content:space-between;align-items:center;width:100%;margin:0 0 ${size.belowRule}px;padding-bottom:${size.aboveRule}px;${ruleStyle}break-inside:avoid">
${logoColumn(left, 'Logo 1')}
<div style="flex:1;min-width:0;text-align:center;padding:0 ${hasLogos ? size.textSide : 0}px">${lines.join('')}</div>
${logoColumn(right, 'Logo 2')}
</div>`;
}

export interface Signer {
  nama?: string;
  nip?: string;
  jabatan?: string;
}

export interface SignatureOptions {
  /** The date as it is to be shown; today when left out. */
  tanggal?: string;
  /** One signature only, at the right. */
  single?: boolean;
  /** Headers of the two columns; line breaks and simple emphasis are kept. */
  leftTitle?: string;
  rightTitle?: string;
  hidePetugasNip?: boolean;
}

export interface Signature {
  /** Above the name; line breaks and simple emphasis are kept. */
  title: string;
  /** Empty: a dotted line, to be filled in by hand. */
  name?: string;
  /** Below the name, such as "NIP. 1978…". */
  number?: string;
  /** The signature itself, where it was written on a screen. */
  image?: string | null;
}

/** Heights, widths and type in pixels. */
export const SIGNATURE = { above: 25, room: 45, width: 220, nameWidth: 150, type: 11.5, numberType: 9.5 };
const SINGLE_SIGNATURE = { ...SIGNATURE, above: 35, room: 50, width: 260, nameWidth: 170, numberType: 10 };
/** For sheets that hold a whole class. */
const LOW_SIGNATURE = { ...SIGNATURE, above: 8, room: 30, type: 9, numberType: 8 };

/**
 * The signatures at the foot of every paper, side by side; one alone stands at the right. The block never breaks, and
 * what stands before it comes along to a new page: nobody signs an empty sheet.
 */
export function signatureBlock(signatures: readonly Signature[], isLow = false): string {
  const size = isLow ? LOW_SIGNATURE : signatures.length === 1 ? SINGLE_SIGNATURE : SIGNATURE;
  // All sign at one height, however long their titles are.
  const titleLines = Math.max(...signatures.map(({ title }) => title.split(/\n|<br/).length));
  const column = ({ title, name, number, image }: Signature) => {
    const source = imageSource(image);
    const written =
      source &&
      `<img src="${source}" alt="Tanda tangan" style="max-width:100%;height:100%;object-fit:contain;margin:0 auto">`;
    const signed = name
      ? `<div style="display:inline-block;min-width:${size.nameWidth}px;padding-bottom:1px;border-bottom:1.5px solid ${INK};font-weight:700;color:${INK}">${escapeHtml(name)}</div>`
      : `<div>( ${DOTTED_LINE} )</div>`;
    return `<div style="flex:0 1 ${size.width}px;min-width:0;text-align:center">
<div style="min-height:${titleLines * 1.5}em;line-height:1.5;color:#334155">${limitedMarkup(title)}</div>
<div style="height:${size.room}px">${written}</div>
${signed}
<div style="margin-top:2px;font-size:${size.numberType}px;color:#475569">${escapeHtml(number)}</div>
</div>`;
  };
  return `<div class="master-signature-wrapper" style="${FONT};display:flex;justify-content:${signatures.length === 1 ? 'flex-end' : 'space-between'};gap:12px;width:100%;margin-top:${size.above}px;font-size:${size.type}px;break-inside:avoid;break-before:avoid">${signatures.map(column).join('')}</div>`;
}

/** The signature of the school's head, as it stands at the left of most papers. */
export const headSignature = (kop: Partial<MasterKopConfig>, title?: string): Signature => ({
  title: title || `Mengetahui,\n${titleOfHead(kop)}`,
  name: kop.namaKepsek || titleOfHead(kop),
  number: `NIP. ${kop.nipKepsek || DOTTED_LINE}`,
});

/** The signatures at the foot of a document: the principal and the signer, or one of them alone. */
export function generateMasterSignatureHtml(
  kop: MasterKopConfig,
  signer: Signer = {},
  options: SignatureOptions = {},
): string {
  const date = options.tanggal || formatLongDate(new Date());
  const placeAndDate = signedAt(kop, date);

  if (options.single) {
    const isPrincipal = !signer.nama || signer.nama === kop.namaKepsek;
    const number = signer.nip || (isPrincipal && kop.nipKepsek);
    return signatureBlock([
      {
        title: `${placeAndDate}\n${options.rightTitle || signer.jabatan || titleOfHead(kop)}`,
        name: signer.nama || kop.namaKepsek || titleOfHead(kop),
        number: number ? `NIP. ${number}` : '',
      },
    ]);
  }
  return signatureBlock([
    headSignature(kop, options.leftTitle),
    {
      title: options.rightTitle || `${placeAndDate}\n${signer.jabatan || 'Petugas'}`,
      name: signer.nama || '-',
      number: options.hidePetugasNip ? '' : `NIP. ${signer.nip || DOTTED_LINE}`,
    },
  ]);
}
