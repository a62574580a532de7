/*
 * Draws the front and the back of an identity card, and the frame that holds a face on a larger
 * sheet. The faces bring no frame of their own: the front's layers are placed absolutely and the
 * back fills the height it is given, so the parent must be positioned, have the card's size and
 * clip what runs over. CutFace is such a parent, and its data-face mark is what the file export
 * looks for to find the faces in the page.
 */
import { UserRound } from 'lucide-react';
import type { ReactNode } from 'react';
import { QrCode } from '@/ui/QrCode';
import type { Cardholder, SchoolCardDetails } from './cards';

/** Drawn in pixels: a face is 204 by 324 of them, whatever it is printed on. */
interface FaceProps {
  holder: Cardholder;
  school: SchoolCardDetails;
}

/** One line in large letters; a longer name takes two, and smaller ones before it would be cut. */
function nameSize({ length }: string): string {
  // Length counts spaces too: 18 characters still get 13px, 19 get 11px and 41 get 9px. The name
  // is clamped to two lines, so a step that is too large would lose the end of a long name.
  if (length <= 18) return 'text-[13px] leading-[17px]';
  return length <= 40 ? 'text-[11px] leading-[13px]' : 'text-[9px] leading-[11px]';
}

/** What one sees when the card is worn. */
export function CardFront({ holder, school, photo }: FaceProps & { photo?: string | null }) {
  // The number is printed for people, while the code goes into the QR code; they are separate
  // fields and may differ. The label over the number depends on the role's wording: one that
  // begins with "Siswa" gets NIS / NISN, and every other gets NIP.
  const { nama, role, number, code, foto, theme } = holder;
  // An uploaded photo wins over the stored one. An empty address counts as none, so the drawn
  // figure appears instead of a broken image.
  const picture = photo || foto;
  // Later layers cover earlier ones, so the coloured band and its dots come first. The photo box
  // runs from 54 to 150 pixels and hangs over the band's edge at 96; the name block starts at 157.
  // With two name lines of 13 pixels that block ends near 240, and the bottom strip begins near
  // 263, so a larger type or another line soon makes them collide.
  return (
    <>
      <div
        className="absolute inset-x-0 top-0 h-24"
        style={{ background: `linear-gradient(${theme.mid}, ${theme.dark})` }}
      />
      <Dots />
      <div className="relative px-3 pt-3 text-center text-white">
        <p className="line-clamp-2 font-bold text-[10px] uppercase leading-[12px]">{school.namaSekolah}</p>
        <p className="mt-0.5 line-clamp-2 text-[6px] text-white/80 leading-[8px]">{school.alamat}</p>
      </div>
      <div className="absolute top-[54px] left-1/2 h-24 w-20 -translate-x-1/2 rounded-[6px] bg-white p-1 shadow-[0_1px_3px_rgb(0_0_0/.25)]">
        {picture ? (
          // Fetched so that it may be drawn into a picture of the card, and at once: a print doesn't wait.
          <img
            src={picture}
            alt=""
            crossOrigin="anonymous"
            className="size-full rounded-[4px] object-cover"
          />
        ) : (
          <span className="grid size-full place-items-center rounded-[4px] bg-[#e2e8f0] text-[#94a3b8]">
            <UserRound size={40} />
          </span>
        )}
      </div>
      <div className="absolute inset-x-3 top-[157px] text-center">
        <p
          className={`line-clamp-2 text-balance break-words font-extrabold text-[#0f172a] uppercase ${nameSize(nama)}`}
        >
          {nama}
        </p>
        <p
          className="mx-auto mt-1 w-fit max-w-full truncate rounded-full px-2 font-bold text-[8px] capitalize leading-[14px]"
          style={{ color: theme.dark, background: theme.soft }}
        >
          {role}
        </p>
        <p className="mx-6 mt-2 border-[#e2e8f0] border-t pt-1.5 text-[8px] text-[#64748b] uppercase leading-[10px]">
          {role.startsWith('Siswa') ? 'NIS / NISN' : 'NIP'}
        </p>
        <p className="truncate font-bold text-[#0f172a] text-[11px] tabular-nums leading-[14px]">{number}</p>
      </div>
      <div className="absolute inset-x-0 bottom-0 flex items-center gap-2 border-[#e2e8f0] border-t bg-[#f8fafc] px-3 py-2 text-[#475569]">
        <span className="shrink-0 border border-[#e2e8f0] bg-white p-[5px]">
          <QrCode text={code} label={`Kode ${code}`} margin={0} className="block size-8" />
        </span>
        <span className="min-w-0">
          <span className="block text-[6px] leading-[9px]">Scan untuk Validasi Data</span>
          <span className="line-clamp-3 font-semibold text-[7px] leading-[9px]">
            Berlaku selama menjadi warga {school.namaSekolah}
          </span>
        </span>
      </div>
    </>
  );
}

/** Drawn, as pictures of a page leave out backgrounds that repeat. */
const Dots = () => (
  <svg aria-hidden className="absolute top-0 left-0" width="204" height="96">
    <path
      d={Array.from({ length: 12 }, (_, row) => `M4 ${row * 8 + 4}h200`).join('')}
      stroke="#fff"
      strokeOpacity=".2"
      strokeWidth="1.2"
      strokeLinecap="round"
      strokeDasharray="0 8"
    />
  </svg>
);

/**
 * Of the holder only the theme is used. Holders with the same theme therefore get identical
 * markup, which lets cardsPdf draw such a back once and reuse it; anything personal added here
 * would end that saving.
 */
export function CardBack({ holder: { theme }, school }: FaceProps) {
  // Without a head's name the title stands in its place under the signature gap, and without a
  // number a plain caption fills that line, so the block keeps its shape.
  const { namaSekolah, kota, namaKepsek, nipKepsek, sebutanKepala } = school;
  // Taken from the device's clock at each render; it stands alone when the school has no city.
  const year = new Date().getFullYear();
  return (
    <div className="flex h-full flex-col p-4 text-[#334155]">
      <h3
        className="border-b pb-1.5 text-center font-bold text-[10px] uppercase leading-[13px]"
        style={{ color: theme.dark, borderColor: theme.mid }}
      >
        Ketentuan & Tata Tertib
      </h3>
      <ul className="mt-2 list-disc space-y-1.5 pl-2.5 text-justify text-[7.5px] leading-[10.5px]">
        <li>Kartu Identitas ini harus selalu dibawa dan dipakai selama berada di lingkungan sekolah.</li>
        <li>Kartu ini tidak dapat dipindahtangankan kepada orang lain dengan alasan apapun.</li>
        <li>Jika kartu ini hilang atau rusak, harap segera melapor kepada bagian Tata Usaha sekolah.</li>
        <li>Barang siapa menemukan kartu ini, harap mengembalikannya ke {namaSekolah}.</li>
      </ul>
      <div className="mt-auto text-center text-[7px] leading-[10px]">
        {kota ? `${kota}, ${year}` : year}
        <br />
        {sebutanKepala}
        <p className="mx-auto mt-8 w-fit min-w-20 border-[#334155] border-b font-bold text-[#0f172a] text-[7.5px]">
          {namaKepsek || sebutanKepala}
        </p>
        <p className="text-[6.5px]">{nipKepsek ? `NIP. ${nipKepsek}` : 'Tanda Tangan Resmi'}</p>
      </div>
    </div>
  );
}

/** A face on a larger sheet, from which it is cut out along its edge. */
export const CutFace = ({ children }: { children: ReactNode }) => (
  <div
    data-face
    className="relative shrink-0 overflow-hidden rounded-[8px] border border-[#cbd5e1] bg-white font-sans"
    style={{ width: '54mm', height: '85.6mm' }}
  >
    {children}
  </div>
);
