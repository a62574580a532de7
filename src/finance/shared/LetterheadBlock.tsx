import type { FinanceLetterhead } from './financeLetterhead';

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
  const lines = [
    [letterhead.baris1, letterhead.size1, 700],
    [letterhead.baris2, letterhead.size2, 800],
    [letterhead.baris3, letterhead.size3, 500],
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
