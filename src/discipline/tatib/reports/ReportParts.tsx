import type { ReactNode } from 'react';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { formatLongDate } from '@/core/lib/dates';
import { titleOfHead } from '@/core/lib/letterhead';
import type { SessionUser } from '@/core/session/sessionRecord';

interface ReportKopProps {
  kop: MasterKopConfig;
  user: SessionUser;
  withEmail?: boolean;
}

/** The letterhead of the discipline team's papers. */
export function ReportKop({ kop, user, withEmail }: ReportKopProps) {
  if (kop.mode === 'banner' && kop.bannerUrl)
    return (
      <header className="border-black border-b-2 pb-[2mm]">
        <img src={kop.bannerUrl} alt="Kop Surat" className="mx-auto max-h-[29mm] max-w-full object-contain" />
      </header>
    );
  const { alamatSekolah, teleponSekolah, emailSekolah } = kop;
  const address = [alamatSekolah, teleponSekolah && `Telp: ${teleponSekolah}`].filter(Boolean).join(' | ');
  return (
    <header className="flex items-center gap-[4mm] border-black border-b-4 border-double pb-[2.5mm]">
      <Logo src={kop.kopUrl} alt="Logo 1" />
      <div className="min-w-0 flex-1 text-center leading-snug">
        {kop.baris1 && <p className="font-semibold uppercase">{kop.baris1}</p>}
        {kop.baris2 && <p className="font-semibold uppercase">{kop.baris2}</p>}
        <p className="font-bold text-[15pt] uppercase">
          {kop.namaSekolah || user.nama_sekolah || 'NAMA SEKOLAH'}
        </p>
        <p className="text-[8.5pt]">{address}</p>
        {withEmail && emailSekolah && <p className="text-[8.5pt]">Email: {emailSekolah}</p>}
      </div>
      <Logo src={kop.kopUrl2} alt="Logo 2" />
    </header>
  );
}

const Logo = ({ src, alt }: { src: string; alt: string }) =>
  src ? (
    <img src={src} alt={alt} className="max-h-[17mm] max-w-[18.5mm] shrink-0 object-contain" />
  ) : (
    <span className="w-[6mm] shrink-0" />
  );

export function ReportTitle({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <div className="my-[4mm] text-center">
      <h2 className="font-bold text-[12pt] underline">{title}</h2>
      {children}
    </div>
  );
}

export interface PaperColumn {
  title: string;
  /** Names and texts; all else stands in the middle, on one line. */
  align?: 'left';
}

interface PaperTableProps {
  columns: readonly PaperColumn[];
  rows: ReactNode[][];
  /** The signatures: they take the last lines along, and never stand alone on a sheet. */
  children: ReactNode;
}

/** A table on paper: its head repeats, its rows never split. */
export function PaperTable({ columns, rows, children }: PaperTableProps) {
  const look = (column: PaperColumn) =>
    column.align === 'left' ? 'text-left' : 'whitespace-nowrap text-center';
  const line = (cells: ReactNode[], key: number) => (
    <tr key={key} className="break-inside-avoid">
      {columns.map((column, at) => (
        <td key={column.title} className={look(column)}>
          {cells[at]}
        </td>
      ))}
    </tr>
  );
  return (
    <table className="w-full border-collapse text-[9pt] [&_td]:border [&_td]:border-black/50 [&_td]:px-[1.8mm] [&_td]:py-[1.2mm] [&_th]:border [&_th]:border-black/50 [&_th]:bg-black/8 [&_th]:px-[1.8mm] [&_th]:py-[1.4mm]">
      <thead>
        <tr>
          {columns.map(column => (
            <th key={column.title} className={look(column)}>
              {column.title}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>{rows.slice(0, -2).map(line)}</tbody>
      <tbody className="break-inside-avoid">
        {rows.slice(-2).map(line)}
        <tr>
          <td colSpan={columns.length} className="border-0! p-0! text-[10pt]">
            {children}
          </td>
        </tr>
      </tbody>
    </table>
  );
}

const DOTS = '.'.repeat(35);

/** The place of signing: the letterhead's, else the beginning of the school's address. */
const placeOf = ({ kota, alamatSekolah }: MasterKopConfig) =>
  kota || alamatSekolah.split(',')[0]!.trim() || 'Ditempat';

interface SignaturesProps {
  kop: MasterKopConfig;
  user: SessionUser;
  /** What the officer signs as. */
  signsAs: string;
  /** In place of an officer's name. */
  unnamed?: string;
  /** In place of the school's head. */
  left?: ReactNode;
}

export function ReportSignatures({ kop, user, signsAs, unnamed = 'Petugas Tatib', left }: SignaturesProps) {
  const nip = (user as { nip?: string }).nip;
  return (
    <footer className="mt-[9mm] grid break-inside-avoid grid-cols-2 gap-[10mm] text-center">
      {left ?? (
        <Signature
          head={
            <>
              Mengetahui,
              <br />
              {titleOfHead(kop)}
            </>
          }
          name={kop.namaKepsek || titleOfHead(kop)}
          nip={kop.nipKepsek}
        />
      )}
      <Signature
        head={
          <>
            {placeOf(kop)}, {formatLongDate(new Date())}
            <br />
            {signsAs}
          </>
        }
        name={user.nama || unnamed}
        nip={nip}
      />
    </footer>
  );
}

const Signature = ({ head, name, nip }: { head: ReactNode; name: string; nip?: string }) => (
  <div>
    <p>{head}</p>
    <p className="mt-[17mm] font-bold uppercase underline">{name}</p>
    <p>NIP. {nip || DOTS}</p>
  </div>
);
