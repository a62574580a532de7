import { NotebookPen, Printer, SearchX } from 'lucide-react';
import { useState } from 'react';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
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
import { filterJournals, type JournalFilter, monthLabel, NO_FILTER } from './journalList';
import { type Journal, useJournals } from './queries';
import { TimetableJournal } from './TimetableJournal';

const PAGE_SIZE = 10;

export function JurnalMengajar() {
  const teacher = useSession();
  return teacher && <TeacherJournal teacher={teacher} />;
}

function TeacherJournal({ teacher }: { teacher: SessionUser }) {
  const journals = useJournals(teacher);
  const [filter, setFilter] = useState<JournalFilter>(NO_FILTER);
  const [page, setPage] = useState(1);
  const [opened, setOpened] = useState<{ id: string; inEditMode: boolean } | null>(null);
  const [printed, setPrinted] = useState<JournalPrint | null>(null);

  const entries = journals.data ?? [];
  const shown = filterJournals(entries, filter);
  const open = (entry: Journal, inEditMode = false) => setOpened({ id: entry.id_jurnal, inEditMode });

  return (
    <Page>
      <PageHeader
        title="Riwayat Jurnal Mengajar"
        note="Catatan materi yang telah Anda ajarkan di berbagai kelas."
        actions={
          <Button icon={Printer} onClick={() => setPrinted({ entries: shown, choice: filter })}>
            Cetak / Ekspor
          </Button>
        }
      />
      <JournalFilters
        entries={entries}
        filter={filter}
        onChange={next => {
          setFilter(next);
          setPage(1);
        }}
      />
      <Card flush>
        <AsyncView
          query={journals}
          loading={<SkeletonRows rows={4} picture={false} />}
          errorTitle="Jurnal belum bisa dimuat"
        >
          {() =>
            shown.length === 0 ? (
              <NoJournals isFiltered={entries.length > 0} />
            ) : (
              <JournalTable
                entries={shown.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE)}
                onOpen={entry => open(entry)}
                onEdit={entry => open(entry, true)}
                onPrint={entry =>
                  setPrinted({
                    entries: [entry],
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
      {shown.length > 0 && (
        <Pager page={page} pageSize={PAGE_SIZE} total={shown.length} unit="jurnal" onChange={setPage} />
      )}

      <TimetableJournal
        teacher={teacher}
        entries={journals.isFetching ? undefined : entries}
        onFound={open}
      />
      <JurnalDetailModal
        jurnal={entries.find(entry => entry.id_jurnal === opened?.id)}
        initialEditMode={opened?.inEditMode}
        onClose={() => setOpened(null)}
      />
      <JurnalCetakModal print={printed} teacher={teacher} onClose={() => setPrinted(null)} />
    </Page>
  );
}

function NoJournals({ isFiltered }: { isFiltered: boolean }) {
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
