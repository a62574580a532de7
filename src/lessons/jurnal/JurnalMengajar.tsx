/*
 * Shows a signed-in teacher the teaching journal, page by page, and opens dialogs to read, edit or
 * print it. Filter and page number live here and feed the journal query, whose answer fills the
 * table and the pager. Table clicks, and an entry found on arrival from the timetable, don't open
 * a dialog themselves: they set the opened or printed state, and the dialogs at the end render
 * from it. Closing a dialog sets its state back to null.
 */
import { useQuery } from '@tanstack/react-query';
import { NotebookPen, Printer, SearchX } from 'lucide-react';
import { useState } from 'react';
import { useNewest } from '@/core/backend/useNewest';
import { useIsPurged } from '@/core/lib/schoolPeriods';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Pager } from '@/ui/Pager';
import { SkeletonRows } from '@/ui/Skeleton';
import { JournalFilters } from './JournalFilters';
import { JournalTable } from './JournalTable';
import { type JournalPrint, JurnalCetakModal } from './JurnalCetakModal';
import { JurnalDetailModal } from './JurnalDetailModal';
import { type JournalFilter, monthLabel, NO_FILTER } from './journalList';
import { journalOptions, PAGE_SIZE, type TeachingJournalEntry, useJournalPage } from './queries';
import { TimetableJournal } from './TimetableJournal';

/**
 * Split from TeacherJournal because hooks can't be called conditionally: the queries there need a
 * teacher, so that component is mounted once the session has one. Without a session nothing is
 * rendered.
 */
export function JurnalMengajar() {
  const teacher = useSession();
  return teacher && <TeacherJournal teacher={teacher} />;
}

function TeacherJournal({ teacher }: { teacher: SessionUser }) {
  const [filter, setFilter] = useState<JournalFilter>(NO_FILTER);
  const [page, setPage] = useState(1);
  // Teacher, filter and page together decide which entries are asked for, so changing one of them
  // is enough to get another list.
  const journals = useJournalPage(teacher, filter, page);
  const isPurged = useIsPurged(teacher.id_sekolah, teacher);
  const { data: options } = useQuery(journalOptions(teacher));
  // Entry and mode sit in one state so that they change together. After a change, onChanged calls
  // open without a mode, which puts the returned entry in place in reading mode.
  const [opened, setOpened] = useState<{ entry: TeachingJournalEntry; inEditMode: boolean } | null>(null);
  // Printing one row sets an entry and a choice made from that row's month, class and subject; the
  // header button sets the current filter without an entry.
  const [printed, setPrinted] = useState<JournalPrint | null>(null);
  const open = (entry: TeachingJournalEntry, inEditMode = false) => setOpened({ entry, inEditMode });
  // Looks up the printed entry by id in the page now loaded, so the print dialog also gets the
  // list's present copy of it. Without a printed entry, or when the id isn't on this page, the
  // search finds nothing.
  const listed = useNewest(
    journals.data?.entries.find(({ id_jurnal }) => id_jurnal === printed?.entry?.id_jurnal),
  );

  return (
    <Page>
      <PageHeader
        title="Riwayat Jurnal Mengajar"
        note="Catatan materi yang telah Anda ajarkan di berbagai kelas."
        actions={
          <Button icon={Printer} onClick={() => setPrinted({ filter, choice: filter })}>
            Cetak / Ekspor
          </Button>
        }
      />
      <JournalFilters
        options={options}
        filter={filter}
        onChange={next => {
          setFilter(next);
          // Page numbers belong to the old filter: someone on page 3 who picks a class with a
          // single page of entries would otherwise ask for a page that doesn't exist. React
          // batches both updates into one render.
          setPage(1);
        }}
      />
      <Card flush>
        <AsyncView
          query={journals}
          loading={<SkeletonRows rows={4} picture={false} />}
          errorTitle="Jurnal belum bisa dimuat"
        >
          {({ entries }) =>
            entries.length === 0 ? (
              <NoJournals isFiltered={Boolean(options?.kelas.length)} isPurged={isPurged} />
            ) : (
              <JournalTable
                entries={entries}
                onOpen={entry => open(entry)}
                onEdit={entry => open(entry, true)}
                onPrint={entry =>
                  setPrinted({
                    entry,
                    choice: {
                      bulan: monthLabel(entry),
                      kelas: entry.kelas ?? '-',
                      mapel: entry.mata_pelajaran ?? '-',
                    },
                  })
                }
              />
            )
          }
        </AsyncView>
      </Card>
      {journals.data && journals.data.total > 0 && (
        <Pager
          page={page}
          pageSize={PAGE_SIZE}
          total={journals.data.total}
          unit="jurnal"
          onChange={setPage}
        />
      )}

      <TimetableJournal
        teacher={teacher}
        // The search for it takes a while: what was opened meanwhile stays.
        onFound={entry => setOpened(current => current ?? { entry, inEditMode: false })}
      />
      <JurnalDetailModal
        jurnal={opened?.entry}
        initialEditMode={opened?.inEditMode}
        onChanged={entry => open(entry)}
        onClose={() => setOpened(null)}
      />
      <JurnalCetakModal print={printed} listed={listed} teacher={teacher} onClose={() => setPrinted(null)} />
    </Page>
  );
}

function NoJournals({ isFiltered, isPurged }: { isFiltered: boolean; isPurged: boolean | undefined }) {
  // isFiltered is true when the filter options name at least one class. With no class on offer,
  // the purged notice takes precedence over the text for an empty journal; an undefined isPurged
  // counts as not purged.
  if (isPurged && !isFiltered) return <PeriodPurgedNotice />;
  return isFiltered ? (
    <EmptyState
      icon={SearchX}
      title="Tidak ada jurnal yang cocok."
      text="Ubah kata pencarian atau filternya."
    />
  ) : (
    <EmptyState
      icon={NotebookPen}
      title="Belum ada catatan jurnal."
      text="Jurnal akan otomatis dibuat setelah Anda menyimpan presensi."
    />
  );
}
