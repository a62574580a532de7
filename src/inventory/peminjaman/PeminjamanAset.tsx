/*
 * Presents a school's loans with summary figures, two tabs, a search and the actions that fit each
 * loan. One query feeds the figures, the tab counts and the table; the tab and the search narrow
 * only the table. All panels hang on a single dialog state, set by the buttons and the table rows
 * and cleared on closing, so at most one is open. Buttons that create or change a loan appear only
 * for inventory managers, as does the reading ahead of the asset list.
 */
import { useQuery } from '@tanstack/react-query';
import { ClipboardCheck, Clock, HandHelping, Plus, QrCode, Undo2 } from 'lucide-react';
import { useState } from 'react';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { Page } from '@/ui/Page';
import { SearchField } from '@/ui/SearchField';
import { type Column, Table } from '@/ui/Table';
import { Tabs } from '@/ui/Tabs';
import { isInventoryManager } from '../access';
import type { InventoryTabProps } from '../tabs';
import { BagikanFormPublikModal } from './BagikanFormPublikModal';
import { BuatPeminjamanModal } from './BuatPeminjamanModal';
import { DetailPeminjamanModal } from './DetailPeminjamanModal';
import { lendableAssets } from './lendable';
import {
  countLoans,
  filterLoans,
  formatTanggalSingkat,
  isActive,
  isLent,
  isLewatTenggat,
  type LoanTab,
  loanLabel,
  loanTone,
  loanUnits,
} from './loans';
import { PengembalianAsetModal } from './PengembalianAsetModal';
import { ProsesPeminjamanModal } from './ProsesPeminjamanModal';
import { type ListedLoan, schoolLoans } from './queries';

/**
 * The kinds that act on a loan must carry it, the other two can't. This lets the switch in
 * OpenDialog use dialog.loan without a check.
 */
type Dialog = { kind: 'baru' | 'bagikan' } | { kind: 'proses' | 'kembali' | 'detail'; loan: ListedLoan };

/** Who has asked for a thing, who has it, and when it is due. */
export function PeminjamanAset({ user }: InventoryTabProps) {
  // Decides what is shown on this page: the buttons above the list, those of an empty list and the
  // actions in each row.
  const isManager = isInventoryManager(user);
  const query = useQuery(schoolLoans(user.id_sekolah));
  // Read ahead: with somebody waiting at the counter, the form opens ready to be typed into.
  useQuery({ ...lendableAssets(user.id_sekolah), enabled: isManager });
  const [tab, setTab] = useState<LoanTab>('aktif');
  const [search, setSearch] = useState('');
  // Holds the loan as it was in the list when the button was pressed, not a live link to the
  // query's data.
  const [dialog, setDialog] = useState<Dialog | null>(null);
  // Counted over the whole list, so a search doesn't alter the figures. While nothing has loaded
  // the empty list keeps this from failing.
  const counts = countLoans(query.data ?? []);
  const openNew = () => setDialog({ kind: 'baru' });
  const openForm = () => setDialog({ kind: 'bagikan' });

  // The first tab's count adds waiting and lent loans: 2 and 3 give 5. A sum of 0 becomes
  // undefined, so no zero is passed to the tab. For the table, missing data stays undefined and is
  // not filtered into an empty list, which keeps "not loaded yet" apart from "no loans".
  return (
    <Page>
      <Figures
        label="Ringkasan peminjaman"
        of={query}
        figures={[
          { key: 'menunggu', label: 'Menunggu', value: counts.menunggu },
          { key: 'dipinjam', label: 'Sedang Dipinjam', value: counts.dipinjam },
          {
            key: 'terlambat',
            label: 'Lewat Tenggat',
            value: counts.terlambat,
            tone: counts.terlambat > 0 ? 'trouble' : undefined,
          },
          { key: 'selesai', label: 'Riwayat Selesai', value: counts.selesai },
        ]}
      />
      <Card flush>
        <Tabs
          className="px-4 pt-1 lg:px-5"
          value={tab}
          onChange={setTab}
          tabs={[
            {
              value: 'aktif',
              label: 'Aktif & Pending',
              count: counts.menunggu + counts.dipinjam || undefined,
            },
            { value: 'riwayat', label: 'Riwayat', count: counts.selesai || undefined },
          ]}
        />
        <div className="flex flex-wrap items-center gap-2 px-4 py-3 lg:px-5">
          <SearchField
            value={search}
            onChange={setSearch}
            placeholder="Cari barang atau peminjam..."
            className="flex-1 basis-64 sm:max-w-80"
          />
          {isManager && (
            <div className="ml-auto flex gap-2 max-sm:w-full max-sm:*:flex-1">
              <Button icon={QrCode} onClick={openForm}>
                Form Publik
              </Button>
              <Button variant="primary" icon={Plus} onClick={openNew}>
                Buat Baru
              </Button>
            </div>
          )}
        </div>
        <AsyncView
          query={{ ...query, data: query.data && filterLoans(query.data, tab, search) }}
          errorTitle="Data peminjaman belum bisa dimuat"
          empty={
            <NoLoans tab={tab} isSearch={search.trim() !== ''}>
              {isManager && (
                <span className="flex flex-wrap justify-center gap-2">
                  <Button icon={Plus} onClick={openNew}>
                    Catat Peminjaman
                  </Button>
                  <Button icon={QrCode} onClick={openForm}>
                    Bagikan Form Publik
                  </Button>
                </span>
              )}
            </NoLoans>
          }
        >
          {loans => <LoanTable loans={loans} isManager={isManager} onOpen={setDialog} />}
        </AsyncView>
      </Card>
      {dialog && <OpenDialog dialog={dialog} user={user} onClose={() => setDialog(null)} />}
    </Page>
  );
}

/**
 * Maps the kind to its panel. Each panel is mounted on opening and unmounted on closing, so its
 * form state starts afresh every time.
 */
function OpenDialog({ dialog, ...rest }: { dialog: Dialog; user: SessionUser; onClose: () => void }) {
  const { user, onClose } = rest;
  switch (dialog.kind) {
    case 'baru':
      return <BuatPeminjamanModal {...rest} />;
    case 'bagikan':
      return <BagikanFormPublikModal idSekolah={user.id_sekolah} onClose={onClose} />;
    case 'proses':
      return <ProsesPeminjamanModal peminjaman={dialog.loan} {...rest} />;
    case 'kembali':
      return <PengembalianAsetModal peminjaman={dialog.loan} onClose={onClose} />;
    case 'detail':
      return <DetailPeminjamanModal peminjaman={dialog.loan} {...rest} />;
  }
}

/**
 * The children are the buttons for a first loan; they are shown only for the active tab without a
 * search.
 */
interface NoLoansProps {
  tab: LoanTab;
  isSearch: boolean;
  children: React.ReactNode;
}

function NoLoans({ tab, isSearch, children }: NoLoansProps) {
  // Checked before the tab, because with a search text an empty result says nothing about whether
  // the tab holds any loans.
  if (isSearch)
    return (
      <EmptyState
        icon={HandHelping}
        title="Data Peminjaman Tidak Ditemukan"
        text="Coba kata kunci barang atau nama peminjam yang lain."
      />
    );
  // History fills by itself as loans are returned or refused, so this state offers no button.
  if (tab === 'riwayat')
    return (
      <EmptyState
        icon={HandHelping}
        title="Belum Ada Riwayat Peminjaman"
        text="Peminjaman yang sudah dikembalikan atau ditolak akan tersimpan di sini."
      />
    );
  return (
    <EmptyState
      icon={HandHelping}
      title="Belum Ada Peminjaman Aktif"
      text="Catat peminjaman barang baru atau bagikan tautan form publik untuk pengajuan mandiri."
      action={children}
    />
  );
}

interface LoanTableProps {
  loans: readonly ListedLoan[];
  isManager: boolean;
  /**
   * Given the page's own state setter, so a row opens a panel by naming its kind and handing over
   * its loan.
   */
  onOpen: (dialog: Dialog) => void;
}

/**
 * A missing code leaves no stray dot behind, as empty parts are dropped before joining.
 */
const unitsAndCode = ({ jumlah, satuan, kode_inventaris }: ListedLoan) =>
  [loanUnits(jumlah, satuan), kode_inventaris].filter(Boolean).join(' • ');

function LoanTable({ loans, isManager, onOpen }: LoanTableProps) {
  // Shared by the last column and the phone card, so both offer the same buttons. Detail is there
  // for any loan, processing only while it is pending, and returning only when isLent accepts its
  // status.
  const actions = (loan: ListedLoan) => (
    <>
      <Button size="sm" variant="ghost" onClick={() => onOpen({ kind: 'detail', loan })}>
        Detail
      </Button>
      {loan.status === 'pending' && (
        <Button size="sm" icon={ClipboardCheck} onClick={() => onOpen({ kind: 'proses', loan })}>
          Proses
        </Button>
      )}
      {isLent(loan.status) && (
        <Button size="sm" icon={Undo2} onClick={() => onOpen({ kind: 'kembali', loan })}>
          Kembalikan
        </Button>
      )}
    </>
  );
  // Built on each render, since the last column depends on isManager and onOpen.
  const columns: Column<ListedLoan>[] = [
    {
      key: 'barang',
      title: 'Aset & Barang',
      cell: loan => (
        <>
          <span className="font-medium">{loan.nama_barang}</span>
          <span className="block font-normal text-muted text-xs">{unitsAndCode(loan)}</span>
        </>
      ),
    },
    {
      key: 'peminjam',
      title: 'Peminjam',
      // An empty purpose reads as a dash here, while the card leaves the line out.
      cell: ({ nama_peminjam, keperluan }) => (
        <>
          {nama_peminjam}
          <span className="line-clamp-2 max-w-72 text-muted text-xs">{keperluan || '-'}</span>
        </>
      ),
    },
    { key: 'tenggat', title: 'Tenggat Kembali', cell: loan => <DueDate loan={loan} /> },
    {
      key: 'status',
      title: 'Status',
      phone: 'side',
      cell: ({ status }) => <Badge tone={loanTone(status)}>{loanLabel(status)}</Badge>,
    },
    {
      key: 'aksi',
      title: 'Aksi',
      numeric: true,
      // Somebody without the rights gets a short note in place of the buttons, so the column isn't
      // blank. The card simply shows no buttons.
      cell: loan =>
        isManager ? (
          <span className="flex justify-end gap-1">{actions(loan)}</span>
        ) : (
          <span className="text-muted text-xs">Akses admin</span>
        ),
    },
  ];
  return (
    <Table
      label="Daftar peminjaman"
      columns={columns}
      rows={loans}
      rowKey={({ id }) => id}
      card={loan => (
        <>
          <p className="mt-1 text-sm">
            {loan.nama_peminjam}
            {loan.keperluan && <span className="line-clamp-2 text-muted">{loan.keperluan}</span>}
          </p>
          <div className="mt-1 flex min-h-9 flex-wrap items-center justify-between gap-2 text-sm">
            <DueDate loan={loan} />
            {isManager && <span className="ml-auto flex flex-wrap justify-end gap-1">{actions(loan)}</span>}
          </div>
        </>
      )}
    />
  );
}

/**
 * Shows the return date, in bold and with a clock when it is overdue.
 */
function DueDate({ loan: { status, tanggal_kembali_rencana } }: { loan: ListedLoan }) {
  // Both tests are needed: a loan that is over may well have a due date in the past, and it must
  // not be marked as late for that.
  const isLate = isActive(status) && isLewatTenggat(tanggal_kembali_rencana);
  return (
    <span
      className={cx('inline-flex items-center gap-1 whitespace-nowrap', isLate && 'font-bold text-trouble')}
    >
      {isLate && <Clock aria-label="Lewat tenggat" className="size-4" />}
      {formatTanggalSingkat(tanggal_kembali_rencana)}
    </span>
  );
}
