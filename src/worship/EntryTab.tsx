/*
 * Draws the page on which attendance at a prayer or a recitation is entered. A student is reached
 * by typed search or through the scan panel, and both routes end in `selectStudent`, which puts
 * the student into state; `kind` then decides which of the two sheets receives that student and
 * opens. The parent owns `kind` and the loaded student body, while the way of entry, the scan, the
 * search and the half-filled recitation form are state here. Leaving a scan, for whatever reason,
 * goes through `stopScan`, so that the buffered scans are sent on.
 */
import { CloudUpload, History, ScanLine } from 'lucide-react';
import { Activity, useRef, useState } from 'react';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { isUnread } from '@/ui/isUnread';
import { Notice } from '@/ui/Notice';
import { Person } from '@/ui/Person';
import { SearchField } from '@/ui/SearchField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { CollectiveForm } from './CollectiveForm';
import { useFeed, useWaitingScans } from './deviceLists';
import { MemorisationSheet } from './MemorisationSheet';
import { EMPTY_FORM } from './memorisation';
import { cancelUpload, uploadScanBuffer, useUpload } from './mutations';
import { PrayerSheet } from './PrayerSheet';
import { findByText, type PrayerSession, presentIn, type WorshipStudent } from './prayers';
import type { StudentBody } from './queries';
import { ScanPanel } from './ScanPanel';

/**
 * Shared with the history panel, which uses the same two values for its tabs. A third kind would
 * need a sheet here and a list there, since both places choose with a plain two-way test.
 */
export type EntryKind = 'presensi' | 'setoran';

const KINDS = [
  { value: 'presensi', label: 'Presensi' },
  { value: 'setoran', label: 'Setoran' },
] as const;
/**
 * `as const` keeps the two words as literal types, so the `way` state and the comparison with
 * 'Kolektif' are checked by the compiler.
 */
const WAYS = ['Individu', 'Kolektif'] as const;

interface EntryTabProps {
  user: SessionUser;
  session: PrayerSession;
  kind: EntryKind;
  onKind: (kind: EntryKind) => void;
  body: Loadable<StudentBody>;
  /** What is noted of this session, by student. */
  noted: ReadonlyMap<string, string | null> | undefined;
}

/** Where prayers and recitations are written down: by card, by name, or for a whole class. */
export function EntryTab({ user, session, kind, onKind, body, noted }: EntryTabProps) {
  // Survives a change of `kind`: whoever goes from 'Kolektif' to recitations and back finds the
  // collective form again, because only `isCollective` turns false in between.
  const [way, setWay] = useState<(typeof WAYS)[number]>('Individu');
  const [isScanning, setScanning] = useState(false);
  // `round` is the React key of the search field. Raising it mounts a new field, which discards
  // whatever the old one still held inside; changing `text` alone would leave that field in place.
  const [search, setSearch] = useState({ text: '', round: 0 });
  const [student, setStudent] = useState<WorshipStudent | null>(null);
  // Held here and not in the sheet, whose fields are unmounted as soon as `student` is null.
  const [form, setForm] = useState(EMPTY_FORM);
  // The `nis` of the student chosen last. Closing a sheet sets `student` to null but leaves this
  // alone, which is how the next choice can tell the same child from another. A ref is enough,
  // since nothing drawn depends on it.
  const lastStudent = useRef<string>(null);
  const isCollective = kind === 'presensi' && way === 'Kolektif';
  // With a queue at the door, camera and answer have the page to themselves.
  const isQueue = isScanning && kind === 'presensi';
  // Empty until the student body has loaded; `Suggestions` therefore gets `body` as well, to tell
  // an unknown name from a list that isn't there yet.
  const students = body.data?.students ?? [];

  // Closes the scan panel at once and leaves the sending to run in the background. Callers other
  // than the panel's own close button first check `isScanning`, so an ordinary choice by name
  // starts no upload.
  function stopScan() {
    setScanning(false);
    // Has to come before the next line: in the other order the cancellation could strike the
    // upload that was just begun.
    cancelUpload();
    void uploadScanBuffer(user);
  }

  /** A card or a choice ends the search that is being typed: the field begins anew. */
  const endSearch = (text: string) => setSearch(({ round }) => ({ text, round: round + 1 }));

  // The common end of search and scan. Choosing student A, closing, and choosing A again keeps the
  // form; A, then B, then A again empties it twice, so a draft is kept for the last student only.
  function selectStudent(chosen: WorshipStudent) {
    endSearch('');
    setStudent(chosen);
    // A sheet that was closed by mistake opens as it was left; nobody begins with another child's grade.
    if (chosen.nis !== lastStudent.current) setForm(EMPTY_FORM);
    // Must follow the comparison above. Set earlier, it would equal the chosen `nis` each time and
    // the form would never be emptied.
    lastStudent.current = chosen.nis;
    if (isScanning) stopScan();
  }

  return (
    <div className="mx-auto max-w-3xl space-y-4">
      <div className="flex flex-wrap items-center justify-between gap-3">
        <SegmentedControl
          label="Jenis catatan"
          options={KINDS}
          value={kind}
          onChange={next => {
            // The scan panel is given `kind`, so a running scan is ended before the parent
            // switches it.
            if (isScanning) stopScan();
            onKind(next);
          }}
        />
        <p className="text-muted text-sm">
          Sesi Saat Ini <b className="ml-1 font-semibold text-accent-strong text-base">{session}</b>
        </p>
      </div>
      <Card
        title={!isQueue && (kind === 'presensi' ? 'Presensi Kehadiran' : 'Setoran Hafalan')}
        note="Cari atau Pindai Siswa Target"
      >
        {kind === 'presensi' && !isQueue && (
          <SegmentedControl
            label="Cara mencatat"
            options={WAYS}
            value={way}
            onChange={next => {
              if (isScanning) stopScan();
              setWay(next);
            }}
            wide
            className={isCollective ? undefined : 'mb-3'}
          />
        )}
        {!isCollective && (
          <>
            <div className={cx('flex flex-wrap gap-2', isQueue && 'hidden')}>
              <SearchField
                key={search.round}
                value={search.text}
                onChange={text => setSearch(current => ({ ...current, text }))}
                delay={300}
                placeholder="Ketik Nama atau NIS..."
                className="flex-1 basis-36"
              />
              {!isScanning && (
                <Button variant="primary" icon={ScanLine} onClick={() => setScanning(true)}>
                  Scan
                </Button>
              )}
            </div>
            <Suggestions text={search.text} students={students} body={body} onSelect={selectStudent} />
            {isScanning ? (
              <ScanPanel
                user={user}
                session={session}
                kind={kind}
                students={students}
                present={presentIn(noted)}
                onStudent={selectStudent}
                onUnknown={endSearch}
                onClose={stopScan}
              />
            ) : (
              <WaitingScans user={user} />
            )}
          </>
        )}
      </Card>
      {/* A begun roll waits while somebody recites. */}
      <Activity mode={isCollective ? 'visible' : 'hidden'}>
        <CollectiveForm
          user={user}
          session={session}
          body={body}
          noted={noted}
          onSaved={() => setWay('Individu')}
        />
      </Activity>
      {!isCollective && !isScanning && <RecentActivity />}
      <PrayerSheet
        user={user}
        session={session}
        student={kind === 'presensi' ? student : null}
        onClose={() => setStudent(null)}
      />
      <MemorisationSheet
        user={user}
        session={session}
        student={kind === 'setoran' ? student : null}
        form={form}
        onForm={setForm}
        onClose={() => setStudent(null)}
      />
    </div>
  );
}

interface SuggestionsProps {
  text: string;
  students: readonly WorshipStudent[];
  body: Loadable<StudentBody>;
  onSelect: (student: WorshipStudent) => void;
}

function Suggestions({ text, students, body, onSelect }: SuggestionsProps) {
  // Two kinds of nothing: no result at all means there is nothing to look up and nothing is drawn,
  // while an empty list means a search without a match and gets a message.
  const found = findByText(text.trim(), students);
  if (!found) return null;
  if (found.length === 0) {
    // An empty result has three readings: the students could not be read, which offers a retry;
    // they are loaded and none matches; or they are still on their way. Failure is tested first so
    // that it isn't shown as loading.
    const isFailed = isUnread(body);
    return (
      <p className="flex items-center justify-center gap-3 py-5 text-center text-muted text-sm">
        {isFailed && 'Data siswa belum bisa dimuat.'}
        {!isFailed && (body.data ? 'Siswa tidak ditemukan' : 'Sedang memuat data siswa...')}
        {isFailed && (
          <Button size="sm" busy={body.isFetching} onClick={() => body.refetch()}>
            Coba lagi
          </Button>
        )}
      </p>
    );
  }
  return (
    <ul className="mt-2 divide-y divide-line">
      {found.map(student => (
        <li key={student.nis} className="py-1">
          <Person
            name={student.nama}
            note={`${student.kelas || '-'} · ${student.nis}`}
            onClick={() => onSelect(student)}
            className="px-1 py-1"
          />
        </li>
      ))}
    </ul>
  );
}

function WaitingScans({ user }: { user: SessionUser }) {
  // Counts the scans waiting for this user's school; at zero the notice disappears entirely. Its
  // button calls the same `uploadScanBuffer` that `stopScan` does.
  const { length } = useWaitingScans(user.id_sekolah);
  const { isUploading } = useUpload();
  if (length === 0) return null;
  return (
    <Notice
      tone="attention"
      className="mt-3"
      title={`${length} Data Kehadiran Belum Terupload`}
      action={
        <Button size="sm" icon={CloudUpload} busy={isUploading} onClick={() => uploadScanBuffer(user)}>
          {isUploading ? 'Mengunggah...' : 'Upload Sekarang'}
        </Button>
      }
    >
      Tersimpan aman di memori HP. Otomatis upload atau klik tombol:
    </Notice>
  );
}

function RecentActivity() {
  // The first five entries in the order the hook gives them; a shorter feed is shown whole. The
  // key below joins `id` and `nama`, so both together must tell the rows apart.
  const feed = useFeed().slice(0, 5);
  return (
    <Card title="Aktivitas Terakhir" flush>
      {feed.length === 0 ? (
        <EmptyState
          icon={History}
          title="Belum Ada Riwayat"
          text="Siswa yang diabsen atau disetor akan muncul di sini."
        />
      ) : (
        <ul className="divide-y divide-line border-line border-t">
          {feed.map(({ id, nama, kelas, aksi, waktu }) => (
            <li key={`${id} ${nama}`}>
              <Person
                name={nama}
                note={`${kelas || '-'} · ${waktu}`}
                side={<Badge tone="accent">{aksi}</Badge>}
                className="px-4 py-2.5 lg:px-5"
              />
            </li>
          ))}
        </ul>
      )}
    </Card>
  );
}
