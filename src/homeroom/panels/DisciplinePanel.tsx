/*
 * Lists the students of a room who were late or have violation points, the highest points first,
 * and prints that list as a report. withCases makes the list on each render, and the table, the
 * empty message and the printout start from it. The details button opens ConductHistory through
 * local state. Both print buttons run print through printWhole, and differ just in how they look
 * on a phone.
 */
import { Printer, ReceiptText } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useNewest } from '@/core/backend/useNewest';
import { useBranding } from '@/core/branding/BrandingProvider';
import { ifRecorded } from '@/core/lib/coverage';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { IconButton } from '@/ui/IconButton';
import { Table } from '@/ui/Table';
import { useIsPhone } from '@/ui/useMediaQuery';
import { PagedList } from '../PagedList';
import type { RoomStudent } from '../queries';
import { Nothing, printWhole, type Room, studentColumn } from '../room';
import { formatDateIndo } from '../roomDates';
import { ConductHistory } from './ConductHistory';

/**
 * Lateness alone is enough to be listed, even without points. The filter yields a new array, so
 * the sort that works in place leaves the order of room.students alone. Points of 5, 0 with a late
 * day, and 20 come out as 20, 5, 0, and students with equal points keep the order they had in the
 * room.
 */
const withCases = ({ students }: Room) =>
  students
    .filter(({ counts, poinPelanggaran }) => counts.Terlambat > 0 || poinPelanggaran > 0)
    .sort((a, b) => b.poinPelanggaran - a.poinPelanggaran);

/** Students with late days or points, and the notices that go to their parents. */
export function DisciplinePanel({ room }: { room: Room }) {
  const branding = useBranding();
  // Decides more than the look of the print button: on a phone a tap on a row opens the conduct
  // history, elsewhere it opens the full dossier.
  const isPhone = useIsPhone();
  const [shownHistory, showConductHistory] = useState<RoomStudent | null>(null);
  const listed = withCases(room);
  // A function that yields the list, handed on as it is to the print code, which calls it for the
  // rows.
  const newest = useNewest(listed);
  // An empty list alone does not stop the printing. It takes an empty list and a gap in the
  // records to show the dialog and return; an empty list without a gap still goes on to the
  // report.
  const print = async () => {
    // Nobody is known to be late in a class of which nothing is recorded.
    if (listed.length === 0 && room.records.gap)
      return void dialogService.fire('Belum Ada Laporan', `${room.records.gap}.`, 'info');
    // Loaded at this point so that the print code is fetched when somebody prints and not with the
    // panel.
    const { handleCetakTatib } = await import('@/lessons/shared/PrintUtils');
    // The arrow function passes on the day alone, since formatDateIndo would take a further
    // argument as an option of its own.
    await handleCetakTatib(room.teacher, newest, day => formatDateIndo(day), branding);
  };
  // With nobody listed, the good news goes through ifRecorded together with the room's records,
  // because an empty list can also come from missing records.
  return (
    <Card
      flush
      title="Rekap Kedisiplinan (TATIB)"
      note="Akumulasi alfa, sakit, terlambat, rekap poin pelanggaran (Tatib Poin) semester ini, termasuk alfa dan catatan wali kelas"
      actions={
        isPhone ? (
          <IconButton icon={Printer} label="Cetak Laporan" onClick={() => void printWhole(room, print)} />
        ) : (
          <Button size="sm" icon={Printer} onClick={() => void printWhole(room, print)}>
            Cetak Laporan
          </Button>
        )
      }
    >
      {listed.length === 0 && (
        <Nothing isWhole={room.isWhole}>
          {ifRecorded(room.records, 'Kedisiplinan Kelas Aman! Belum ada pelanggaran')}
        </Nothing>
      )}
      <PagedList items={listed}>
        {shown =>
          shown.length > 0 && (
            <Table
              label="Rekap Kedisiplinan (TATIB)"
              rows={shown}
              rowKey={({ nis }) => nis}
              onRowClick={student => (isPhone ? showConductHistory(student) : room.openDossier(student.nis))}
              card={({ counts, poinPelanggaran }) => (
                <p className="mt-1.5 flex gap-1.5 pl-12">
                  {counts.Terlambat > 0 && <Badge tone="attention">{counts.Terlambat}x Telat</Badge>}
                  {poinPelanggaran > 0 && <Badge tone="trouble">{poinPelanggaran} Poin</Badge>}
                </p>
              )}
              className="border-line border-t"
              columns={[
                studentColumn(),
                {
                  key: 'telat',
                  title: 'KETERLAMBATAN',
                  // Tests the same count as the filter in withCases, so a dash here means that the
                  // student is listed for points.
                  cell: ({ counts }) =>
                    counts.Terlambat > 0 ? <Badge tone="attention">{counts.Terlambat}x</Badge> : '-',
                },
                {
                  key: 'poin',
                  title: 'POIN PELANGGARAN',
                  cell: ({ poinPelanggaran }) =>
                    poinPelanggaran > 0 ? <Badge tone="trouble">{poinPelanggaran}</Badge> : '-',
                },
                {
                  key: 'rincian',
                  title: 'RINCIAN',
                  cell: student => (
                    <IconButton
                      icon={ReceiptText}
                      label={`Rincian ${student.nama}`}
                      onClick={() => showConductHistory(student)}
                    />
                  ),
                },
              ]}
            />
          )
        }
      </PagedList>
      <ConductHistory student={shownHistory} onClose={() => showConductHistory(null)} />
    </Card>
  );
}
