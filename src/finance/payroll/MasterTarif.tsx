/*
 * Shows one page of the staff with base pay and open advance, and opens a dialog to set a rate or
 * to make one payslip. The rows, the search in force and the page number belong to the parent;
 * only the text being typed and the open dialog are kept here. Submitting the search or pressing a
 * page button calls the parent, and the new rows come back through the staff prop. The slip dialog
 * gets the employee as the current rows have them, the rate dialog as they were when the button
 * was pressed.
 */
import { Search, Settings2, Users } from 'lucide-react';
import { useState } from 'react';
import { lastPage } from '@/core/backend/paged';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { Money } from '@/ui/Money';
import { Person } from '@/ui/Person';
import { SkeletonRows } from '@/ui/Skeleton';
import { type Column, Table } from '@/ui/Table';
import { TextField } from '@/ui/TextField';
import { ProsesGajiSatuanModal } from './ProsesGajiSatuanModal';
import type { Employee } from './payslip';
import { PAGE_SIZE } from './queries';
import { SetelTarifGajiModal } from './SetelTarifGajiModal';

interface MasterTarifProps {
  idSekolah: string;
  /**
   * The rows are those of one page, while the total counts the matches on all pages and drives the
   * footer.
   */
  staff: Loadable<{ rows: Employee[]; total: number }>;
  search: string;
  /**
   * Called when the form is submitted, not at each keystroke.
   */
  onSearch: (search: string) => void;
  /** From 0. */
  page: number;
  onPage: (page: number) => void;
}

/** The active staff with what each earns. */
export function MasterTarif({ idSekolah, staff, search, onSearch, page: wanted, onPage }: MasterTarifProps) {
  // Starts from the search in force, so the field still shows it after the tab has been left and
  // opened again. Later changes of the prop don't reach the field.
  const [typed, setTyped] = useState(search);
  // One state for both dialogs, so they can't be open together. The employee is kept as clicked
  // and serves as the fallback when a refreshed page no longer holds that row.
  const [opened, setOpened] = useState<{ pegawai: Employee; dialog: 'tarif' | 'slip' } | null>(null);
  const close = () => setOpened(null);
  // As the list has it now: a slip must not take an advance that another has taken.
  const payee = staff.data?.rows.find(({ id }) => id === opened?.pegawai.id) ?? opened?.pegawai;
  const total = staff.data?.total ?? 0;
  // The page that was open goes with its only row.
  const page = Math.min(wanted, lastPage(total, PAGE_SIZE) - 1);
  // With a page size of 10 and 23 matches, page 2 gives min(30, 23) = 23, so the footer reads 21 -
  // 23 of 23 and the next button is dead. Before the data is there, both numbers are 0, which
  // disables that button too.
  const last = Math.min((page + 1) * PAGE_SIZE, total);

  // Used by the table column and by the cards. A slip can't be made without a rate, hence the
  // disabled button; the rate is checked again where the dialog is rendered, because the employee
  // may have been refreshed since the press.
  const actions = (pegawai: Employee) => (
    <span className="relative inline-flex items-center gap-2">
      <IconButton
        icon={Settings2}
        label="Setel Tarif Gaji"
        onClick={() => setOpened({ pegawai, dialog: 'tarif' })}
      />
      <Button
        size="sm"
        disabled={!pegawai.tarif}
        onClick={() => setOpened({ pegawai, dialog: 'slip' })}
        className="whitespace-nowrap"
      >
        Proses Gaji
      </Button>
    </span>
  );
  const columns: Column<Employee>[] = [
    {
      key: 'pegawai',
      title: 'Pegawai',
      // Dropping empty parts before joining avoids a dangling bullet: without a staff number the
      // note is just the position, or "Staff" when that is empty too.
      cell: ({ nama, jabatan_struktural, nip_nik }) => (
        <Person name={nama} note={[jabatan_struktural || 'Staff', nip_nik].filter(Boolean).join(' • ')} />
      ),
    },
    {
      key: 'pokok',
      title: 'Gaji Pokok',
      numeric: true,
      // A missing rate and a rate of 0 are different things: the first shows the "not set" text,
      // the second an amount.
      cell: ({ tarif }) =>
        tarif ? <Money value={tarif.gaji_pokok} /> : <span className="text-muted">Belum Disetel</span>,
    },
    {
      key: 'kasbon',
      title: 'Sisa Kasbon',
      numeric: true,
      // Both a missing rate and an advance of 0 become null here, so neither is passed on as an
      // amount of zero.
      cell: ({ tarif }) => <Money value={tarif?.sisa_kasbon || null} />,
    },
    {
      key: 'aksi',
      title: 'Aksi',
      className: 'w-52',
      cell: actions,
    },
  ];

  return (
    <Card flush title="Data Pegawai">
      <form
        className="px-4 pb-3 lg:max-w-80 lg:px-5"
        onSubmit={event => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          onSearch(typed);
        }}
      >
        <TextField
          role="searchbox"
          enterKeyHint="search"
          autoComplete="off"
          icon={Search}
          aria-label="Cari pegawai"
          placeholder="Cari nama atau NIP..."
          value={typed}
          onChange={setTyped}
        />
      </form>
      <div className="min-h-100 border-line border-t">
        <AsyncView
          query={staff}
          errorTitle="Gagal memuat data pegawai"
          loading={
            <>
              <p className="sr-only">Memuat data...</p>
              <SkeletonRows rows={PAGE_SIZE} />
            </>
          }
          isEmpty={({ rows }) => rows.length === 0}
          empty={
            <EmptyState
              icon={Users}
              title="Tidak ada data pegawai ditemukan."
              text={search.trim() ? undefined : 'Pegawai didaftarkan di menu Data Pegawai.'}
            />
          }
        >
          {({ rows }) => (
            <Table
              label="Data Pegawai"
              columns={columns}
              rows={rows}
              rowKey={({ id }) => id}
              card={pegawai => (
                <div className="mt-1 flex flex-wrap items-center justify-between gap-2 text-sm sm:pl-12">
                  <p>
                    {pegawai.tarif ? (
                      <Money value={pegawai.tarif.gaji_pokok} />
                    ) : (
                      <span className="text-muted">Belum Disetel</span>
                    )}
                    {!!pegawai.tarif?.sisa_kasbon && (
                      <span className="block text-muted text-xs">
                        Kasbon <Money value={pegawai.tarif.sisa_kasbon} />
                      </span>
                    )}
                  </p>
                  {actions(pegawai)}
                </div>
              )}
            />
          )}
        </AsyncView>
      </div>
      <footer className="flex flex-wrap items-center justify-end gap-2 border-line border-t px-4 py-2 lg:px-5">
        <p className="flex-1 whitespace-nowrap max-sm:basis-full text-muted text-sm tabular-nums">
          {staff.data ? `Menampilkan ${total > 0 ? page * PAGE_SIZE + 1 : 0} - ${last} dari ${total}` : '–'}
        </p>
        <Button size="sm" disabled={page === 0} onClick={() => onPage(page - 1)}>
          Sebelumnya
        </Button>
        <Button size="sm" disabled={last >= total} onClick={() => onPage(page + 1)}>
          Selanjutnya
        </Button>
      </footer>
      {opened?.dialog === 'tarif' && (
        <SetelTarifGajiModal idSekolah={idSekolah} pegawai={opened.pegawai} onClose={close} />
      )}
      {opened?.dialog === 'slip' && payee?.tarif && (
        <ProsesGajiSatuanModal
          idSekolah={idSekolah}
          pegawai={{ ...payee, tarif: payee.tarif }}
          onClose={close}
        />
      )}
    </Card>
  );
}
