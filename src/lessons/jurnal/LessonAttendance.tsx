/*
 * Shows the attendance of one lesson as badges with counts, followed by the names of those who
 * were missing. Stored marks are preferred and the text in the journal entry is the fallback; both
 * are turned into the same summary shape, so one component draws either.
 */
import { useQuery } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { ATTENDANCE_TONES } from '@/core/lib/attendance';
import { Badge } from '@/ui/Badge';
import { Skeleton } from '@/ui/Skeleton';
import type { JournalBody } from '../shared/journalBody';
import { type AttendanceSummary, summaryOfBody, summaryOfMarks } from './attendanceSummary';
import { lessonMarks, type TeachingJournalEntry } from './queries';

/** Who was there: from the lesson's own marks, else from what the entry keeps of them. */
export function LessonAttendance({ entry, body }: { entry: TeachingJournalEntry; body: JournalBody }) {
  const { data: marks, isPending } = useQuery(lessonMarks(entry));
  // Waits for the marks first, so that the entry's own text doesn't flash up and then get
  // replaced.
  if (isPending) {
    return (
      <Frame title="Rekap Kehadiran Siswa">
        <Skeleton className="h-6 w-48" />
      </Frame>
    );
  }
  // An empty list is treated like a failed query: both fall through to the entry's text.
  if (marks?.length) {
    return (
      <Frame title="Rekap Kehadiran Siswa">
        <Summary {...summaryOfMarks(marks)} allPresent="✨ Seluruh siswa hadir pada sesi ini." />
      </Frame>
    );
  }
  // Splitting an empty text at commas still gives one piece, which would show as a badge without
  // words.
  if (!body.kehadiran) return null;
  return (
    <Frame title="Rekap Kehadiran">
      <Summary
        {...summaryOfBody(body)}
        allPresent="✨ Seluruh siswa hadir / Tidak ada data absensi detail."
      />
    </Frame>
  );
}

function Frame({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="rounded-card bg-sunken p-4">
      <h3 className="mb-2 text-sm">{title}</h3>
      {children}
    </section>
  );
}

/**
 * A count whose label wasn't recognised has a null status and gets the neutral tone. The sentence
 * in allPresent stands in for the list when there is no group of names.
 */
function Summary({ counts, missing, allPresent }: AttendanceSummary & { allPresent: string }) {
  return (
    <>
      <p className="flex flex-wrap gap-1.5">
        {counts.map(({ text, status }) => (
          <Badge key={text} tone={status ? ATTENDANCE_TONES[status] : 'neutral'}>
            {text}
          </Badge>
        ))}
      </p>
      {missing.length === 0 && <p className="mt-2 text-muted text-sm">{allPresent}</p>}
      {missing.length > 0 && (
        <dl className="mt-3 space-y-1 text-sm">
          {missing.map(({ title, names }) => (
            <div key={title} className="flex gap-2">
              <dt className="w-20 shrink-0 text-muted">{title}</dt>
              <dd className="min-w-0">{names.join(', ')}</dd>
            </div>
          ))}
        </dl>
      )}
    </>
  );
}
