/*
 * Lays out the parts a printed discipline report is put together from: letterhead, underlined
 * title, ruled table and a pair of signatures. PaperTable takes the signatures as children and
 * sets them inside its own last body, so that they stay with the closing rows. The letterhead
 * config and the session user supply the names. None of the components holds state.
 */
import type { ReactNode } from 'react';
import { Letterhead } from '@/core/documents/Letterhead';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { DOTTED_LINE, headSignature, type Signature } from '@/core/documents/masterKopHtml';
import { Signatures } from '@/core/documents/Signatures';
import { formatLongDate } from '@/core/lib/dates';
import { signedAt } from '@/core/lib/letterhead';
import type { SessionUser } from '@/core/session/sessionRecord';

/**
 * An empty school name in the config counts as missing too, and the user's own school fills in.
 */
export const ReportKop = ({ kop, user }: { kop: MasterKopConfig; user: SessionUser }) => (
  <Letterhead of={{ ...kop, namaSekolah: kop.namaSekolah || user.nama_sekolah }} />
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
  // Cells are matched to columns by position, so a row must follow the column order; a cell beyond
  // the last column is dropped. Column titles serve as keys and must differ within a table.
  const line = (cells: ReactNode[], key: number) => (
    <tr key={key} className="break-inside-avoid">
      {columns.map((column, at) => (
        <td key={column.title} className={look(column)}>
          {cells[at]}
        </td>
      ))}
    </tr>
  );
  // Of 5 rows, 3 go to the first body and 2 to the one kept whole; with 2 rows or fewer the first
  // body is empty.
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

interface SignaturesProps {
  kop: MasterKopConfig;
  user: SessionUser;
  /** What the officer signs as. */
  signsAs: string;
  /** In place of an officer's name. */
  unnamed?: string;
  /** In place of the school's head. */
  left?: Signature;
}

export function ReportSignatures({ kop, user, signsAs, unnamed = 'Petugas Tatib', left }: SignaturesProps) {
  // The first line of the title holds the signing date, taken anew at each render. The number is
  // read through a cast because the session type does not declare it; without one, a dotted line
  // leaves room for handwriting.
  const officer = {
    title: `${signedAt(kop, formatLongDate(new Date()))}\n${signsAs}`,
    name: user.nama || unnamed,
    number: `NIP. ${(user as { nip?: string }).nip || DOTTED_LINE}`,
  };
  return <Signatures of={[left ?? headSignature(kop), officer]} />;
}
