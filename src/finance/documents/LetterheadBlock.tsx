/*
 * Renders a finance letterhead as a compact heading, either as the banner image alone or as up to
 * four lines of text between two optional logos.
 */
import type { FinanceLetterhead } from './financeLetterhead';
import { namesSchool } from './schoolKop';

/** Type is smaller than on a sheet. */
const SCALE = 0.8;

/** The heading of a receipt, for which the letterhead of sheets is too wide. */
export function LetterheadBlock({ letterhead }: { letterhead: FinanceLetterhead }) {
  const { mode, bannerUrl, logo, logo2, align, baris1, baris2, baris3, namaSekolah } = letterhead;
  // Banner mode without an image falls through to the lines, so the heading isn't left blank.
  if (mode === 'banner' && bannerUrl) return <img src={bannerUrl} alt="Kop Surat" className="w-full" />;
  const { size1, size2, size3 } = letterhead;
  const isNamed = namesSchool(letterhead);
  // If the upper lines contain the school's name, the second is set large as that name. Otherwise
  // it is set like the first, and the name follows as a line of its own. Empty lines are dropped
  // when drawn.
  const lines = [
    [baris1, size1, 700],
    [baris2, isNamed ? size2 : size1, isNamed ? 800 : 700],
    [isNamed ? '' : namaSekolah, size2, 800],
    [baris3, size3, 500],
  ] as const;
  return (
    <div className="flex items-center gap-[2mm]">
      <Logo source={logo} name="Logo 1" />
      <div className="min-w-0 flex-1 leading-tight" style={{ textAlign: align }}>
        {lines.map(
          ([line, size, fontWeight]) =>
            line && (
              <p key={line} style={{ fontSize: `${size * SCALE}pt`, fontWeight }}>
                {line}
              </p>
            ),
        )}
      </div>
      <Logo source={logo2} name="Logo 2" />
    </div>
  );
}

/**
 * An empty or missing source renders nothing, and the text takes up the room.
 */
const Logo = ({ source, name }: { source?: string; name: string }) =>
  source && <img src={source} alt={name} className="size-[11mm] shrink-0 object-contain" />;
