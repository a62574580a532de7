/*
 * Shows one student's late days and conduct records in a panel, grouped by month and narrowed by a
 * row of chips. ConductHistory controls the panel and hands the student to Months, which gets its
 * groups from conductMonths and keeps the chosen chip. Lines and Line lay out the two lists within
 * a month.
 */
import { type ReactNode, useState } from 'react';
import { ChoiceChips } from '@/ui/ChoiceChips';
import { Panel } from '@/ui/Panel';
import { useLast } from '@/ui/useLast';
import type { RoomStudent } from '../queries';
import { formatDateIndo } from '../roomDates';
import { type ConductMonth, conductMonths } from './conductMonths';

interface ConductHistoryProps {
  /** Null closes the panel. */
  student: RoomStudent | null;
  onClose: () => void;
}

/** Late days and conduct of one student, month by month. */
export function ConductHistory({ student, onClose }: ConductHistoryProps) {
  // The panel opens and closes with student, but its contents use this value, so they do not
  // depend on student still being set.
  const shown = useLast(student);
  return (
    <Panel
      open={student !== null}
      onClose={onClose}
      title={shown?.nama}
      note={`Total Poin: ${shown?.poinPelanggaran ?? 0}`}
    >
      {shown && <Months key={shown.nis} student={shown} />}
    </Panel>
  );
}

/**
 * Counts late days and conduct records together: 2 late days and 1 record make 3, the number shown
 * on the chip and in the month's heading.
 */
const entriesIn = ({ late, conduct }: ConductMonth) => late.length + conduct.length;

function Months({ student }: { student: RoomStudent }) {
  // Holds the full text of a chip, not a month's key. The parent keys this component by nis, so
  // switching to another student mounts it afresh and drops the choice.
  const [chosen, setChosen] = useState<string | null>(null);
  const months = conductMonths(student.rawTelat, student.rawLanggar);
  if (months.length === 0)
    return (
      <p className="py-6 text-center text-muted text-sm">Belum ada riwayat keterlambatan atau pelanggaran.</p>
    );
  // The total comes from the student's own poinPelanggaran and is not added up from the months
  // below.
  const all = `Semua Bulan (${student.poinPelanggaran} Poin)`;
  // This text is at once the label and the identity of the option, so the chips and the filter
  // below must both build it here.
  const chip = (month: ConductMonth) => `${month.label} (${month.points} Poin • ${entriesIn(month)}x)`;
  // Matches at most the chosen month. Choosing the first chip stores a text that no month has,
  // which leaves this empty and so brings back the whole history. The same happens when a month's
  // points or count change: a choice ending in "(15 Poin • 3x)" no longer matches once the chip
  // reads "(20 Poin • 4x)".
  const shown = months.filter(month => chip(month) === chosen);
  return (
    <>
      <ChoiceChips
        label="Kolektif & Filter Per Bulan:"
        options={[all, ...months.map(chip)]}
        value={shown.length > 0 ? chosen : all}
        onChange={setChosen}
      />
      {(shown.length > 0 ? shown : months).map(month => (
        <section key={month.key} className="mt-5 text-sm">
          <h3 className="flex items-baseline gap-2 border-line border-b pb-1.5 text-base">
            {month.label}
            <span className="flex-1 font-normal text-muted text-sm">({entriesIn(month)} Catatan)</span>
            <span className="tabular-nums">{month.points} Poin</span>
          </h3>
          {month.late.length > 0 && (
            <Lines title={`Keterlambatan (${month.late.length}x)`}>
              {month.late.map(({ tanggal, jam_kedatangan }) => (
                <Line key={tanggal} text={formatDateIndo(tanggal)} side={jam_kedatangan} />
              ))}
            </Lines>
          )}
          {month.conduct.length > 0 && (
            <Lines title={`Pelanggaran & Presensi (${month.conduct.length}x)`}>
              {month.conduct.map(({ tanggal, bentuk_pelanggaran, poin }, at) => (
                <Line
                  // biome-ignore lint/suspicious/noArrayIndexKey: days of absence have no id, and the list stands still
                  key={at}
                  text={bentuk_pelanggaran || '-'}
                  note={formatDateIndo(tanggal)}
                  side={`${poin} Poin`}
                />
              ))}
            </Lines>
          )}
        </section>
      ))}
    </>
  );
}

function Lines({ title, children }: { title: string; children: ReactNode }) {
  return (
    <>
      <h4 className="mt-3 font-medium text-muted text-xs">{title}</h4>
      <ul className="divide-y divide-line">{children}</ul>
    </>
  );
}

/**
 * The side text keeps its width while the main text shrinks and wraps, so a long description
 * cannot push the time or points out of the row.
 */
function Line({ text, note, side }: { text: string; note?: string; side: string }) {
  return (
    <li className="flex min-h-11 items-center gap-3 py-1.5">
      <span className="min-w-0 flex-1">
        {text}
        {note && <span className="block text-muted text-xs">{note}</span>}
      </span>
      <span className="shrink-0 font-medium tabular-nums">{side}</span>
    </li>
  );
}
