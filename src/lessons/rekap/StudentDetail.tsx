/*
 * Lists one student's scores beside the days or lessons missed, both taken from the row it is
 * given. When the scope covers all subjects, it also looks up the first lessons of the missed
 * days, so that an entry without a subject can name one. The list doesn't wait for that query; the
 * subjects join it when the answer comes.
 */
import { useQuery } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { ATTENDANCE_TONES, readAttendance } from '@/core/lib/attendance';
import { formatShortDate, parseDay } from '@/core/lib/dates';
import { Badge } from '@/ui/Badge';
import { TEXT_TONE } from '@/ui/tones';
import { useIsPhone } from '@/ui/useMediaQuery';
import { firstLessons, type RecapScope } from './queries';
import { ALL, type ClassRecapRow, wholeScore } from './recapRows';

/** Chips are judged by one mark, whatever the class's own is. */
const GOOD_SCORE = 75;

function Part({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="min-w-0">
      <h3 className="mb-2 font-semibold text-muted text-xs">{title}</h3>
      {children}
    </section>
  );
}

const None = ({ children }: { children: string }) => <p className="text-muted text-sm">{children}</p>;

/** What lies behind a student's figures: each score, and each day or lesson missed. */
export function StudentDetail({ row, scope }: { row: ClassRecapRow; scope: RecapScope }) {
  const isPhone = useIsPhone();
  const isOverall = scope.mapel === ALL;
  // Late counts as missed here, since only blank statuses and Hadir are dropped. A word that
  // readAttendance can't read is kept too, and shown without a tone.
  const missed = row.dailyAbsen.filter(({ status }) => status.trim() && readAttendance(status) !== 'Hadir');
  const days = missed.map(({ tanggal }) => tanggal);
  // Skipped for a single subject, where the scope already names it, and when nothing was missed.
  const { data: lessons } = useQuery({
    ...firstLessons(scope, row.nis, days),
    enabled: isOverall && days.length > 0,
  });
  // Serves as the default for an entry whose mapel is undefined; a null one isn't replaced.
  // Without a matching lesson the line shows no subject.
  const subjectOn = (day: string) => lessons?.find(({ tanggal }) => tanggal === day)?.mapel;

  return (
    <div className="grid gap-5 md:grid-cols-2">
      <Part title={isPhone ? 'Riwayat Nilai' : 'Riwayat Nilai & Evaluasi'}>
        {row.sNilai.length === 0 && <None>Belum ada riwayat nilai terinput.</None>}
        <ul className="flex flex-wrap gap-1.5">
          {row.sNilai.map(grade => {
            // A score that can't be read counts as 0 and so gets the trouble tone, as 74 does; 75
            // is good.
            const score = wholeScore(grade) ?? 0;
            return (
              <li key={grade.id}>
                <Badge tone={score >= GOOD_SCORE ? 'good' : 'trouble'}>
                  {isOverall && grade.mapel && `${grade.mapel} · `}
                  {grade.jenis || 'Evaluasi'} <b>{score}</b>
                </Badge>
              </li>
            );
          })}
        </ul>
      </Part>
      <Part title={isPhone ? 'Riwayat Ketidakhadiran' : 'Riwayat Ketidakhadiran & Telat'}>
        {missed.length === 0 && <None>Tidak ada catatan ketidakhadiran.</None>}
        <ul className="space-y-1 text-sm">
          {missed.map(({ tanggal, status, mapel = subjectOn(tanggal) }, index) => {
            const read = readAttendance(status);
            return (
              // biome-ignore lint/suspicious/noArrayIndexKey: two lessons of a day can be alike
              <li key={index} className="flex gap-3">
                <span className="w-24 shrink-0 text-muted tabular-nums">
                  {tanggal ? formatShortDate(parseDay(tanggal)) : '-'}
                </span>
                <span className={read ? TEXT_TONE[ATTENDANCE_TONES[read]] : undefined}>
                  {status.toUpperCase()}
                  {mapel && ` (${mapel})`}
                </span>
              </li>
            );
          })}
        </ul>
      </Part>
    </div>
  );
}
