/*
 * Lists the students of a room who have at least one case or award on record, with a badge for
 * each kind. Clicking a row opens the student's dossier through the room, while the button in the
 * last column puts that student into local state, which opens the CharacterRecord panel. Closing
 * the panel sets the state back to null.
 */
import { NotebookText } from 'lucide-react';
import { useState } from 'react';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { IconButton } from '@/ui/IconButton';
import { Table } from '@/ui/Table';
import { PagedList } from '../PagedList';
import type { RoomStudent } from '../queries';
import { Nothing, type Room, studentColumn } from '../room';
import { CharacterRecord } from './CharacterRecord';

/** Students with notes or conduct records, good ones included. */
export function CharacterPanel({ room }: { room: Room }) {
  // Holds the clicked student's object, not an nis, and doubles as the open flag: null means
  // closed.
  const [shownRecord, showCharacterRecord] = useState<RoomStudent | null>(null);
  // The two counts are added, so either is enough: no cases and 2 awards sums to 2 and is listed,
  // while 0 and 0 is left out.
  const noted = room.students.filter(({ kasusCount, penghargaanCount }) => kasusCount + penghargaanCount > 0);
  // Nothing and the table exclude each other, since both hang on the length of the list.
  // CharacterRecord stays mounted even while no student is chosen, so it can handle its own
  // opening and closing.
  return (
    <Card
      flush
      title="Rekam Karakter & Konseling"
      note="Akumulasi catatan pelanggaran, bimbingan, teguran, prestasi"
    >
      {noted.length === 0 && (
        <Nothing isWhole={room.isWhole}>Belum ada catatan karakter atau konseling</Nothing>
      )}
      <PagedList items={noted}>
        {shown =>
          shown.length > 0 && (
            <Table
              label="Rekam Karakter & Konseling"
              rows={shown}
              rowKey={({ nis }) => nis}
              onRowClick={({ nis }) => room.openDossier(nis)}
              card={({ kasusCount, penghargaanCount }) => (
                <p className="mt-1.5 flex gap-1.5 pl-12">
                  {kasusCount > 0 && <Badge tone="trouble">{kasusCount} Catatan</Badge>}
                  {penghargaanCount > 0 && <Badge tone="good">{penghargaanCount} Prestasi</Badge>}
                </p>
              )}
              className="border-line border-t"
              columns={[
                studentColumn(),
                {
                  key: 'kasus',
                  title: 'KASUS / BIMBINGAN',
                  // A column has to put something in every row, so zero becomes a dash here. The
                  // card above simply leaves out the badge for a zero count.
                  cell: ({ kasusCount }) =>
                    kasusCount > 0 ? <Badge tone="trouble">{kasusCount} Catatan</Badge> : '-',
                },
                {
                  key: 'penghargaan',
                  title: 'PENGHARGAAN',
                  cell: ({ penghargaanCount }) =>
                    penghargaanCount > 0 ? <Badge tone="good">{penghargaanCount} Prestasi</Badge> : '-',
                },
                {
                  key: 'aksi',
                  title: 'AKSI',
                  phone: 'side',
                  cell: student => (
                    <IconButton
                      icon={NotebookText}
                      label={`Rekam Karakter ${student.nama}`}
                      onClick={() => showCharacterRecord(student)}
                    />
                  ),
                },
              ]}
            />
          )
        }
      </PagedList>
      <CharacterRecord student={shownRecord} onClose={() => showCharacterRecord(null)} />
    </Card>
  );
}
