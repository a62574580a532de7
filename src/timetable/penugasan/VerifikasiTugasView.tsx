/*
 * Shows one homework task with its totals, its bulk actions and the list of pupils to check. A
 * single query feeds both the figures and the list. The search text and the filter live here, not
 * in SignOffList, because marking everyone as complete has to work on the same selection that the
 * list shows. The bulk actions share one running mark, which decides the button that looks busy
 * and the wording on it.
 */
import { useQuery } from '@tanstack/react-query';
import { ArrowLeft, BellRing, CheckCheck, GraduationCap } from 'lucide-react';
import { useState } from 'react';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Figures } from '@/ui/Figures';
import { Page } from '@/ui/Page';
import { SearchField } from '@/ui/SearchField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { SkeletonRows } from '@/ui/Skeleton';
import type { HomeworkTask } from '../shared/homework';
import { percentOf } from './homeworkList';
import { signOffsOf } from './queries';
import { SignOffList } from './SignOffList';
import { type SignOffFilter, shownSignOffs, tallySignOffs } from './signOffs';
import { handleSinkronNilai } from './sinkronNilai';
import { handleIngatkanOrtu, handleTandaiSemuaLengkap } from './verifikasiActions';

/**
 * The values go unchanged to shownSignOffs and SignOffList. 'belum' also changes behaviour there:
 * a pupil who gets a first verdict fades out of the list.
 */
const FILTERS: { value: SignOffFilter; label: string }[] = [
  { value: 'semua', label: 'Semua' },
  { value: 'diparaf', label: 'Didampingi Ortu' },
  { value: 'lengkap', label: 'Lengkap' },
  { value: 'belum', label: 'Belum Dicek' },
];

interface VerifikasiTugasViewProps {
  tugas: HomeworkTask;
  user: SessionUser;
  onBack: () => void;
}

/**
 * A task without a deadline shows a dash. Otherwise the moment is written in Indonesian form and
 * in the time zone of the device.
 */
const dueText = (deadline: string | null) =>
  deadline
    ? new Date(deadline).toLocaleString('id-ID', {
        weekday: 'short',
        day: 'numeric',
        month: 'short',
        hour: '2-digit',
        minute: '2-digit',
      })
    : '-';

/** The sheet with which a teacher goes through the books of a class. */
export function VerifikasiTugasView({ tugas, user, onBack }: VerifikasiTugasViewProps) {
  const signOffs = useQuery(signOffsOf(tugas));
  const [cari, setCari] = useState('');
  const [filter, setFilter] = useState<SignOffFilter>('semua');
  // Names the action under way, or null. The values have to match the names given to run below, or
  // the button never looks busy.
  const [running, setRunning] = useState<'remind' | 'sync' | 'complete' | null>(null);
  // Going back through the shell leads to the same place as the button at the top of the page.
  useCustomBack(onBack);
  // Until the data is there the list counts as empty, so the tally can be taken on each render.
  // The reminder button is meanwhile disabled if that empty tally has nobody unsigned.
  const all = signOffs.data ?? [];
  // Counted over the whole class, so searching or filtering leaves the figures as they are.
  const tally = tallySignOffs(all);

  // Builds a click handler around an action. The action gets a callback and decides itself when
  // the busy state begins, so the button can keep its normal look until then, and an action that
  // ends without calling back never looks busy. The mark is cleared as soon as the promise
  // resolves.
  const run = (name: typeof running, action: (onStart: () => void) => Promise<void>) => async () => {
    await action(() => setRunning(name));
    setRunning(null);
  };

  // The three actions differ in reach. The reminder gets the number of unsigned parents in the
  // whole class, and the grade sync gets just the task and the user. Marking as complete gets the
  // rows that pass the search and the filter: with one name typed into the search, the other
  // pupils are not handed over.
  return (
    <Page>
      <Card>
        <Button size="sm" variant="ghost" icon={ArrowLeft} onClick={onBack} className="-mt-1 mb-2 -ml-2">
          Kembali ke Daftar Tugas
        </Button>
        <p className="flex flex-wrap items-center gap-1.5">
          <Badge tone="accent">Kelas {tugas.kelas_id}</Badge>
          <Badge>{tugas.mapel}</Badge>
          <span className="text-muted text-sm">Batas Pengumpulan: {dueText(tugas.deadline)}</span>
        </p>
        <h1 className="mt-1.5 text-lg">{tugas.judul}</h1>
        <p className="mt-1 whitespace-pre-line text-sm">
          <span className="text-muted">Petunjuk Buku Fisik:</span> {tugas.instruksi_buku}
        </p>
      </Card>
      <Figures
        label="Hasil pemeriksaan"
        of={signOffs}
        figures={[
          { key: 'total', label: 'Total Siswa', value: `${tally.total} Siswa` },
          {
            key: 'paraf',
            label: 'Didampingi Ortu',
            value: `${tally.signed} (${percentOf(tally.signed, tally.total)}%)`,
          },
          { key: 'lengkap', label: 'Buku Lengkap', value: tally.complete },
          { key: 'revisi', label: 'Perlu Revisi', value: tally.toRevise },
        ]}
      />
      <div className="flex flex-wrap gap-2">
        <Button
          icon={BellRing}
          title="Kirim notifikasi pengingat ke seluruh orang tua yang belum memaraf tugas ini"
          disabled={tally.unsigned === 0}
          busy={running === 'remind'}
          onClick={run('remind', onStart => handleIngatkanOrtu(tugas, tally.unsigned, onStart))}
          className="max-sm:flex-auto max-sm:px-2!"
        >
          {running === 'remind' ? 'Mengirim...' : `Ingatkan Ortu (${tally.unsigned})`}
        </Button>
        <Button
          icon={GraduationCap}
          title="Kirim hasil verifikasi PR ini sebagai kolom nilai di Input Nilai & E-Raport"
          busy={running === 'sync'}
          onClick={run('sync', onStart => handleSinkronNilai(tugas, user, onStart))}
          className="max-sm:flex-auto max-sm:px-2!"
        >
          {running === 'sync' ? 'Menyinkron...' : 'Sinkron Nilai'}
        </Button>
        <Button
          icon={CheckCheck}
          title="Tandai seluruh siswa yang belum berstatus lengkap menjadi Lengkap"
          busy={running === 'complete'}
          onClick={run('complete', onStart =>
            handleTandaiSemuaLengkap(tugas, shownSignOffs(all, cari, filter), onStart),
          )}
          className="max-sm:hidden"
        >
          {running === 'complete' ? 'Memproses...' : 'Tandai Semua Lengkap'}
        </Button>
      </div>
      {/* Stays while 36 books pass below it. */}
      <div className="sticky -top-4 z-sticky -mx-4 flex flex-wrap gap-2 bg-page px-4 py-2 md:-top-6 md:mx-0 md:px-0">
        <SearchField
          value={cari}
          onChange={setCari}
          placeholder="Cari nama santri/siswa atau NIS..."
          className="w-full sm:w-72"
        />
        <SegmentedControl
          label="Tampilkan"
          options={FILTERS}
          value={filter}
          onChange={setFilter}
          className="max-sm:w-full max-sm:[&_label]:flex-auto max-sm:[&_label]:px-1 max-sm:[&_label]:text-xs"
        />
      </div>
      <Card flush className="overflow-clip!">
        <AsyncView
          query={signOffs}
          errorTitle="Data verifikasi belum bisa dimuat"
          loading={
            <div role="status" aria-label="Memuat data verifikasi siswa...">
              <SkeletonRows rows={6} />
            </div>
          }
        >
          {loaded => <SignOffList tugas={tugas} signOffs={loaded} cari={cari} filter={filter} />}
        </AsyncView>
      </Card>
    </Page>
  );
}
