/*
 * Lists the active staff of the user's school with their positions and opens a form to change
 * them. The whole list is loaded once, and searching and paging then happen in the browser on that
 * array. The page shown is derived from the requested page and the number of matches, so it stays
 * valid when the list shrinks. A click on a row and the action button open the same form, whose
 * save invalidates the staff queries and so refreshes the table.
 */
import { useQuery } from '@tanstack/react-query';
import { UserRoundCog, UsersRound } from 'lucide-react';
import { useState } from 'react';
import { lastPage } from '@/core/backend/paged';
import { plain } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { FilterBar } from '@/ui/FilterBar';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Pager } from '@/ui/Pager';
import { Person } from '@/ui/Person';
import { RowActions } from '@/ui/RowActions';
import { SearchField } from '@/ui/SearchField';
import { Table } from '@/ui/Table';
import { useOpening } from '../useOpening';
import { PositionForm } from './PositionForm';
import { type Holder, loadActiveStaff } from './queries';

const PAGE_SIZE = 10;

/**
 * Keeps whoever has the text in at least one of four fields, ignoring case. A null field matches
 * nothing, and a blank search returns the list as it came.
 */
function matching(staff: readonly Holder[], search: string): readonly Holder[] {
  const text = plain(search);
  if (!text) return staff;
  return staff.filter(({ nama, nip_nik, jabatan_struktural, mata_pelajaran }) =>
    [nama, nip_nik, jabatan_struktural, mata_pelajaran].some(value => value?.toLowerCase().includes(text)),
  );
}

/**
 * Renders nothing without a session, so Positions can rely on having a user and its hooks run
 * unconditionally.
 */
export function TugasJabatan() {
  const user = useSession();
  return user && <Positions user={user} />;
}

function Positions({ user }: { user: SessionUser }) {
  const staff = useQuery(loadActiveStaff(user.id_sekolah));
  const [search, setSearch] = useState('');
  // The page asked for, which may lie past the end once fewer rows are found; use page for
  // display.
  const [wanted, setPage] = useState(1);
  // form.key becomes the React key of PositionForm: a new key mounts it afresh and so refills its
  // draft from the chosen holder.
  const form = useOpening<Holder>();
  const found = matching(staff.data ?? [], search);
  // With 12 matches and 10 per page, a request for page 3 falls back to page 2, which shows the
  // slice from 10 to 20, that is two rows.
  const page = Math.min(wanted, lastPage(found.length, PAGE_SIZE));
  // Built per row, because the action has to carry its own holder into the form.
  const set = (holder: Holder) => ({
    label: 'Atur Jabatan',
    icon: UserRoundCog,
    onClick: () => form.open(holder),
  });

  return (
    <Page>
      <PageHeader
        title="Manajemen Tugas & Jabatan"
        note="Pengaturan peran struktural & fungsional (Modul Keuangan)"
      />
      <FilterBar
        search={
          <SearchField
            value={search}
            onChange={next => {
              setSearch(next);
              // A new search starts at its first matches; otherwise the user would stay on a later
              // page of a different result.
              setPage(1);
            }}
            placeholder="Cari nama, NIP, atau jabatan..."
          />
        }
        count={staff.data && `Total: ${found.length} Orang Aktif`}
      />
      <Card flush>
        <AsyncView query={staff} errorTitle="Gagal mengambil data pegawai.">
          {() =>
            found.length === 0 ? (
              <EmptyState
                icon={UsersRound}
                title="Tidak ada data pegawai yang ditemukan."
                text={search.trim() ? undefined : 'Pegawai didaftarkan di menu Data Pegawai.'}
              />
            ) : (
              <Table
                label="Tugas dan jabatan"
                rows={found.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE)}
                rowKey={({ id }) => id}
                onRowClick={form.open}
                columns={[
                  {
                    key: 'profil',
                    title: 'Profil Pegawai',
                    className: 'min-w-64',
                    cell: ({ nama, nip_nik }) => <Person name={nama} note={`NIK: ${nip_nik || '-'}`} />,
                  },
                  {
                    key: 'jabatan',
                    title: 'Jabatan Struktural',
                    className: 'min-w-48',
                    // Both null and an empty string, which the form stores for a cleared position,
                    // read as not set.
                    cell: ({ jabatan_struktural }) =>
                      jabatan_struktural || <span className="text-muted">Belum diatur</span>,
                  },
                  {
                    key: 'tugas',
                    title: 'Tugas Tambahan',
                    className: 'w-full',
                    cell: ({ mata_pelajaran }) => mata_pelajaran || '-',
                  },
                  {
                    key: 'aksi',
                    title: 'Aksi',
                    phone: 'side',
                    cell: holder => <RowActions actions={[set(holder)]} />,
                  },
                ]}
              />
            )
          }
        </AsyncView>
      </Card>
      {found.length > PAGE_SIZE && (
        <Pager
          page={page}
          pageSize={PAGE_SIZE}
          total={found.length}
          numbered
          onChange={setPage}
          range={(first, last, all) => `Menampilkan ${first} hingga ${last} dari ${all} entri`}
        />
      )}
      {form.value && (
        <PositionForm
          key={form.key}
          user={user}
          holder={form.value}
          isOpen={form.isOpen}
          onClose={form.close}
        />
      )}
    </Page>
  );
}
