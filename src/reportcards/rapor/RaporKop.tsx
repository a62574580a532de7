/*
 * Draws a school's letterhead from its settings. A banner image, when chosen and present, replaces
 * everything else; otherwise text lines stand between two logo boxes, with contacts joined beneath
 * them and a dividing rule at the foot.
 */
import type { MasterKopConfig } from '@/core/documents/masterKop';

function Logo({ source, alt, hasOther }: { source: string; alt: string; hasOther: boolean }) {
  // Both boxes take 22mm as soon as either logo exists, so a single logo on the left leaves an
  // equal empty box on the right and the text stays centred. With neither, both shrink to 4mm.
  return (
    <span className="flex shrink-0 justify-center" style={{ width: source || hasOther ? '22mm' : '4mm' }}>
      {source && <img src={source} alt={alt} className="max-h-[80px] max-w-[80px] object-contain" />}
    </span>
  );
}

/**
 * A value of garisPembatas not listed here is drawn as the double rule.
 */
const RULES: Record<string, string> = {
  none: 'hidden',
  single: 'border-t-[2px]',
  double: 'h-[6px] border-t-[3px] border-b',
};

/** The school's letterhead at the top of a report card. */
export function RaporKop({ kop }: { kop: MasterKopConfig }) {
  // Banner mode without an image address falls through to the text letterhead.
  if (kop.mode === 'banner' && kop.bannerUrl)
    return <img src={kop.bannerUrl} alt="Kop Surat" className="block w-full" />;
  // Blank entries become empty strings and are filtered out, so the bullet only ever stands
  // between two real contacts.
  const contacts = [
    kop.websiteSekolah.trim() && `Website: ${kop.websiteSekolah.trim()}`,
    kop.emailSekolah.trim() && `Email: ${kop.emailSekolah.trim()}`,
  ].filter(Boolean);
  return (
    <header>
      <div className="flex items-center">
        <Logo source={kop.kopUrl} alt="Logo" hasOther={Boolean(kop.kopUrl2)} />
        <div className="min-w-0 flex-1 text-center leading-[1.15]">
          {kop.baris1.trim() && <p className="text-[11pt] uppercase">{kop.baris1}</p>}
          {kop.baris2.trim() && <p className="font-bold text-[11pt] uppercase">{kop.baris2}</p>}
          <p className="font-bold text-[15pt] uppercase">{kop.namaSekolah || 'NAMA SEKOLAH'}</p>
          <p className="text-[8.5pt] italic">
            {kop.alamatSekolah}
            {kop.teleponSekolah && ` | Telp. ${kop.teleponSekolah}`}
          </p>
          {contacts.length > 0 && <p className="text-[8.5pt] italic">{contacts.join(' • ')}</p>}
        </div>
        <Logo source={kop.kopUrl2} alt="Logo 2" hasOther={Boolean(kop.kopUrl)} />
      </div>
      <div className={`mt-[1.5mm] border-black ${RULES[kop.garisPembatas] ?? RULES.double}`} />
    </header>
  );
}
