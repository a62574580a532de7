import type { ReactNode } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { Coverage } from '@/core/lib/coverage';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Person } from '@/ui/Person';
import type { Column } from '@/ui/Table';
import type { HomeroomWarning } from './classData';
import type { RoomData, RoomStudent } from './queries';

/** What every panel of the room stands on. */
export interface Room {
  teacher: SessionUser;
  /** The class as people say it. */
  kelas: string;
  /** By name. */
  students: RoomStudent[];
  warnings: HomeroomWarning[];
  /** Everything could be read: only then an empty list is good news, and only then the class is printed. */
  isWhole: boolean;
  unread: RoomData['unread'];
  /** Whether each student has records in the semester. */
  records: Coverage;
  /** The semester's daily rows are gone, and the students are as their archive knows them. */
  isPurged: boolean;
  openDossier: (nis: string) => void;
}

/** Prints only what was read completely: letters with totals that are too low must not reach parents. */
export async function printWhole({ isWhole }: Room, print: () => Promise<void>) {
  if (!isWhole) {
    const text = 'Sebagian data kelas belum bisa dimuat. Muat ulang data sebelum mencetak.';
    return void dialogService.fire('Data Belum Lengkap', text, 'warning');
  }
  try {
    await print();
  } catch (error) {
    console.error(error);
    void dialogService.fire('Gagal Mencetak', messageOf(error), 'error');
  }
}

/** The column that names a student, with a rank, number or picture before the name. */
export const studentColumn = <Row extends Pick<RoomStudent, 'nis' | 'nama'>>(
  leadTitle?: string,
  lead?: (row: Row, index: number) => ReactNode,
): Column<Row> => ({
  key: 'nama',
  title: leadTitle ? (
    <span className="flex gap-3">
      <span className="w-9 text-center">{leadTitle}</span>NAMA SISWA
    </span>
  ) : (
    'NAMA SISWA'
  ),
  cell: (row, index) => <Person name={row.nama} lead={lead?.(row, index)} note={`NIS: ${row.nis}`} />,
});

interface NothingProps {
  isWhole: boolean;
  children: ReactNode;
}

/** An empty list: good news only once everything has been read. */
export function Nothing({ isWhole, children }: NothingProps) {
  return (
    <p className="border-line border-t px-4 py-6 text-center text-muted text-sm lg:px-5">
      {isWhole ? children : 'Sebagian data belum bisa dimuat.'}
    </p>
  );
}
