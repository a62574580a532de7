import type { FinanceLetterhead } from './financeLetterhead';
import { namesSchool } from './letterheadHtml';

interface LetterheadBlockProps {
  letterhead: FinanceLetterhead;
  /** Of the type sizes: 0.8 on receipts, 1.1 on bill cards. */
  scale?: number;
  /** Height of the logos, such as "11mm". */
  logoHeight?: string;
  /** False: logos and lines, also where the school has a banner. */
  banner?: boolean;
}

/** The heading of a finance document that is drawn as elements. */
export function LetterheadBlock({
  letterhead,
  scale = 1,
  logoHeight = '18mm',
  banner = true,
}: LetterheadBlockProps) {
  const { mode, bannerUrl, logo, logo2, align } = letterhead;
  if (banner && mode === 'banner' && bannerUrl) {
    return <img src={bannerUrl} alt="Kop Surat" className="w-full" />;
  }
  const { baris1, baris2, baris3, namaSekolah, size1, size2, size3 } = letterhead;
  const isNamed = namesSchool(letterhead);
  const lines = [
    [baris1, size1, 700],
    [baris2, isNamed ? size2 : size1, isNamed ? 800 : 700],
    [isNamed ? '' : namaSekolah, size2, 800],
    [baris3, size3, 500],
  ] as const;
  return (
    <div className="flex items-center gap-[2mm]">
      <Logo source={logo} name="Logo 1" height={logoHeight} />
      <div className="min-w-0 flex-1 leading-tight" style={{ textAlign: align }}>
        {lines.map(
          ([line, size, fontWeight]) =>
            line && (
              <p key={line} style={{ fontSize: `${size * scale}pt`, fontWeight }}>
                {line}
              </p>
            ),
        )}
      </div>
      <Logo source={logo2} name="Logo 2" height={logoHeight} />
    </div>
  );
}

function Logo({ source, name, height }: { source?: string; name: string; height: string }) {
  if (!source) return null;
  return (
    <img src={source} alt={name} className="shrink-0 object-contain" style={{ height, maxWidth: height }} />
  );
}
