/*
 * Shows a school's counselling cases as a searchable, paged list, with a way to open or print each
 * record. Cases, sessions, staff names and the student roll are separate queries for one school;
 * the roll becomes a directory that both the search and the rows read. Search text, counsellor and
 * page share one state, from which the visible slice is worked out anew on each render. The frame
 * around the page owns the note form and lends the page the function that opens it.
 */
import { useQuery } from '@tanstack/react-query';
import { FolderHeart, NotebookPen, Printer } from 'lucide-react';
import { useMemo, useState } from 'react';
import { supabase } from '@/core/backend/client';
import { joined } from '@/core/backend/joined';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { useNewest } from '@/core/backend/useNewest';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { isNative } from '@/core/shell/nativeShell';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { FilterBar } from '@/ui/FilterBar';
import { IconButton } from '@/ui/IconButton';
import { Pager } from '@/ui/Pager';
import { SearchField } from '@/ui/SearchField';
import { schoolRoll } from '../shared/roll';
import { BKFrame } from './BKFrame';
import { type CounsellingCase, schoolCases, schoolSessions } from './bkApi';
import {
  ALL_COUNSELLORS,
  capitalized,
  counsellorNames,
  counsellorsOf,
  type Directory,
  directoryOf,
  filterCases,
  PAGE_SIZE,
  studentLabel,
} from './caseList';
import { openRekamMedis, printRekamMedis } from './rekamMedis';

/** The counsellors' case book. */
export function BKDashboard() {
  // Nothing is drawn until there is a session, so everything below can count on a user with a
  // school.
  const user = useSession();
  return user && <BKFrame user={user}>{openNote => <CaseBook user={user} onNote={openNote} />}</BKFrame>;
}

/** Names behind the logins that records carry. */
const schoolNames = (id_sekolah: string) => ({
  queryKey: ['bk_konselor', id_sekolah],
  queryFn: async () => {
    // Both tables rename their key to id, so a counsellor can be looked up alike by staff number
    // or by username.
    const staff = supabase.from('pegawai').select('id:nip_nik,nama').eq('id_sekolah', id_sekolah);
    const accounts = supabase.from('akun').select('id:username,nama').eq('id_sekolah', id_sekolah);
    // The two reads don't depend on each other and run side by side. Each is sorted so that
    // reading in pages has a fixed order to follow; nip_nik alone might tie, hence the second sort
    // key.
    const [found, others] = await Promise.all([
      supabaseFetchAll(staff.order('nip_nik').order('id')),
      supabaseFetchAll(accounts.order('username')),
    ]);
    return { staff: rowsOf(found), accounts: rowsOf(others) };
  },
});

/**
 * Draws the list from the loaded queries and the filter. A new search text or counsellor goes back
 * to page 1 in the same update, so no render pairs the new filter with the old page.
 */
function CaseBook({ user, onNote }: { user: SessionUser; onNote: () => void }) {
  const { id_sekolah } = user;
  const cases = useQuery(schoolCases(id_sekolah));
  const sessions = useQuery(schoolSessions(id_sekolah));
  // Only the data is taken: names are an extra, and the list neither waits for them nor fails with
  // them. Until they arrive, the labels are made from empty lists.
  const { data: names } = useQuery(schoolNames(id_sekolah));
  const roll = useQuery(schoolRoll(id_sekolah));
  const [filter, setFilter] = useState({ search: '', counsellor: ALL_COUNSELLORS, page: 1 });
  const { search, counsellor } = filter;
  const isFiltered = search !== '' || counsellor !== ALL_COUNSELLORS;
  const clear = () => setFilter({ search: '', counsellor: ALL_COUNSELLORS, page: 1 });
  // Armed only in the native app and only while something is filtered; otherwise the back action
  // keeps its usual meaning.
  useCustomBack(clear, isNative() && isFiltered);

  // Kept between renders because the filtering below depends on it: a new directory each time
  // would run the filter on every render.
  const students = useMemo(() => directoryOf(roll.data), [roll.data]);
  const nameOf = counsellorNames(names?.staff ?? [], names?.accounts ?? []);
  // Stays undefined until the cases are loaded, which is different from an empty result: the badge
  // is hidden in the first case and shows 0 in the second.
  const found = useMemo(
    () => cases.data && filterCases(cases.data, students, search, counsellor),
    [cases.data, students, search, counsellor],
  );
  const total = found?.length ?? 0;
  // The stored page can lie past the end once the list shrinks, for instance after a reload. With
  // ten to a page, 23 cases make 3 pages, so a stored 5 is shown as 3. No cases would make 0
  // pages, and the inner maximum keeps that at 1.
  const page = Math.min(filter.page, Math.max(1, Math.ceil(total / PAGE_SIZE)));

  // A school without cases passes the case query alone, so its empty state needn't wait for the
  // roll. Otherwise both queries must be there, and the view receives the filtered list instead of
  // the raw rows.
  return (
    <>
      <Figures
        label="Ringkasan"
        figures={[
          { key: 'kasus', label: 'Bimbingan & Kasus', value: cases.data?.length ?? '-', note: 'total' },
          { key: 'sesi', label: 'Jadwal Sesi', value: sessions.data?.length ?? '-', note: 'sesi' },
        ]}
      />
      <Card
        title={
          <span className="flex items-center gap-2">
            Daftar Kasus & Bimbingan {found && <Badge>{total}</Badge>}
          </span>
        }
        note="Menampilkan 10 kasus per halaman"
        actions={
          <Button variant="primary" icon={NotebookPen} onClick={onNote} className="max-md:hidden">
            Catat Bimbingan
          </Button>
        }
      >
        <FilterBar
          search={
            <SearchField
              value={search}
              onChange={text => setFilter({ ...filter, search: text, page: 1 })}
              placeholder="Cari nama/kategori..."
            />
          }
          active={Number(counsellor !== ALL_COUNSELLORS)}
          className="mb-2"
        >
          <CustomDropdown
            aria-label="Konselor"
            options={[
              { value: ALL_COUNSELLORS, label: 'Semua Konselor' },
              ...counsellorsOf(cases.data ?? []).map(id => ({ value: id, label: nameOf(id) })),
            ]}
            value={counsellor}
            onChange={next => setFilter({ ...filter, counsellor: next, page: 1 })}
          />
        </FilterBar>
        <AsyncView
          // Without the roll it would be a list of numbers, and a search by name would find no case of anybody.
          query={cases.data?.length === 0 ? cases : joined([cases, roll], () => found ?? [])}
          errorTitle="Daftar kasus belum bisa dimuat"
          empty={
            <EmptyState
              icon={FolderHeart}
              title="Tidak Ada Kasus"
              text="Semua kasus BK telah terselesaikan atau tidak ada data yang cocok dengan pencarian."
            />
          }
        >
          {all => (
            <ul className="divide-y divide-line">
              {all.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE).map(kasus => (
                <KasusCard key={kasus.id} kasus={kasus} students={students} />
              ))}
            </ul>
          )}
        </AsyncView>
        <Pager
          page={page}
          pageSize={PAGE_SIZE}
          total={total}
          onChange={next => setFilter({ ...filter, page: next })}
          range={
            total > PAGE_SIZE ? (first, last, count) => `${first} - ${last} dari ${count} kasus` : undefined
          }
          className="mt-3"
        />
      </Card>
    </>
  );
}

/**
 * Edge colour by urgency. An urgency that is null or not listed falls back to the "good" colour
 * where this is read.
 */
const URGENCY = { tinggi: 'border-l-trouble', sedang: 'border-l-attention' } as Record<string, string>;
/**
 * Badge tone by status; a status not listed here, such as "selesai", gets "good".
 */
const STATUS = { baru: 'info', proses: 'care' } as Record<string, 'info' | 'care'>;

/**
 * One line of the list, with the record behind the line itself and printing behind its own button.
 */
function KasusCard({ kasus, students }: { kasus: CounsellingCase; students: Directory }) {
  const { siswa_id, status, kategori, tingkat_urgensi } = kasus;
  // A student who isn't in the roll still gets a line: the number stands in for the name, and a
  // dash for the class.
  const { nama = siswa_id, kelas } = students.get(siswa_id) ?? {};
  const student = studentLabel(students, siswa_id);
  // Printing is given this handle, while opening the record uses the label of the current render.
  const newest = useNewest({ student, tingkat_urgensi });
  // The first button stretches an invisible layer over the whole line, held in by the line's own
  // "relative". The group with the other buttons is "relative" too and comes later, so it lies
  // above that layer; without it, a tap on the printer would open the record instead.
  return (
    <li
      className={cx(
        'relative flex min-h-13 flex-wrap items-center justify-end gap-x-3 gap-y-1 border-l-4 py-2 pl-3 hover:bg-sunken',
        URGENCY[tingkat_urgensi ?? ''] ?? 'border-l-good',
      )}
    >
      <button
        type="button"
        onClick={() => void openRekamMedis(kasus, student)}
        // The whole line opens the record.
        className="min-w-0 flex-1 basis-32 text-left text-sm after:absolute after:inset-0"
      >
        <span className="line-clamp-2 font-medium">{nama}</span>
        <span className="line-clamp-2 text-muted text-xs">
          {kelas || '-'} · {capitalized(kategori)} · Urgensi {capitalized(tingkat_urgensi)}
        </span>
      </button>
      <Badge tone={STATUS[status] ?? 'good'}>{status.toUpperCase()}</Badge>
      <span className="relative flex items-center gap-1">
        <Button
          size="sm"
          variant="ghost"
          className="max-sm:hidden"
          onClick={() => void openRekamMedis(kasus, student)}
        >
          Rekam Medis
        </Button>
        <IconButton
          icon={Printer}
          size="sm"
          label="Cetak Laporan PDF"
          onClick={() => void printRekamMedis(kasus, student, newest)}
        />
      </span>
    </li>
  );
}
