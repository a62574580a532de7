/*
 * Lists a month's draft slips and lets a permitted role approve one, approve all or delete one.
 * The drafts left by the search are the rows on the screen, the sum in the footer and the set that
 * approving all sends. Approving and deleting both go through one helper that awaits the write,
 * reports how it ended and, on full success, moves the focus to the heading. Roles without the
 * right see the same list with its buttons disabled and a notice below.
 */
import { useQuery } from '@tanstack/react-query';
import { Check, CircleCheck, Trash2 } from 'lucide-react';
import { useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { compareNatural, messageOf } from '@/core/lib/text';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Money } from '@/ui/Money';
import { Notice } from '@/ui/Notice';
import { type RowAction, RowActions } from '@/ui/RowActions';
import { type Column, Table } from '@/ui/Table';
import { mayApprove, useApprovePayslips, useRejectPayslip } from './mutations';
import { findPayslips, type Payslip } from './payslip';
import { monthlySlips } from './queries';
import { SlipTools } from './SlipTools';

/** A closing question first gives the focus back to the row's button. */
const FOCUS_RETURNED_MS = 300;

/**
 * The parent owns the month, so the approval and archive tabs always show the same one and report
 * a change upwards.
 */
export interface SlipTabProps {
  idSekolah: string;
  periode: string;
  onPeriode: (periode: string) => void;
}

/** Drafts of a month, for whoever answers for the school's salaries. */
export function PersetujuanGaji({
  idSekolah,
  periode,
  onPeriode,
  userRole,
}: SlipTabProps & { userRole: string }) {
  const slips = useQuery(monthlySlips(idSekolah, periode));
  const [search, setSearch] = useState('');
  const approve = useApprovePayslips(idSekolah);
  const reject = useRejectPayslip(idSekolah);
  // Takes the focus after a successful write, when the row that was acted on may have left the
  // list together with its button.
  const heading = useRef<HTMLHeadingElement>(null);
  /** The row that a question is about. */
  const [asked, setAsked] = useState<string | null>(null);
  const isAllowed = mayApprove(userRole);
  // One flag for both writes, so a row can't be approved while a deletion is still running, or the
  // other way round.
  const isBusy = approve.isPending || reject.isPending;

  // The filter makes a new array, so sorting in place doesn't reorder the list held in the query
  // cache.
  const drafts = findPayslips(slips.data ?? [], search)
    .filter(({ detail }) => detail.status === 'Draft')
    .sort((a, b) => compareNatural(a.detail.nama_guru, b.detail.nama_guru));
  // Follows the search: with drafts of 2,000,000 and 1,500,000, a search that finds only the first
  // gives 2,000,000. The footer holds the sum back until the slips are loaded.
  const total = drafts.reduce((sum, { detail }) => sum + detail.thp_bersih, 0);

  // Runs a write and tells the user how it ended. The title and text passed in are for complete
  // success; after a warning or an error the focus is not moved to the heading. Failures of the
  // write are caught here, which is why callers can drop the promise.
  async function run(write: () => Promise<unknown>, title: string, text: string) {
    try {
      const left = await write();
      // A write that resolves to a string has succeeded only in part, and that string tells what
      // is left. Any other result counts as full success.
      if (typeof left === 'string')
        return void dialogService.fire('Sebagian Belum Disetujui', left, 'warning');
    } catch (error) {
      return void dialogService.fire('Error', messageOf(error), 'error');
    }
    dialogService.toast(title, 'success', text);
    // Never the next row's button: a second Enter must not decide about a neighbour.
    setTimeout(() => heading.current?.focus(), FOCUS_RETURNED_MS);
  }

  async function approveAll() {
    // Repeats the conditions of the buttons because the footer button stays enabled while a
    // deletion is running; a press at that moment ends here.
    if (!isAllowed || drafts.length === 0 || isBusy) return;
    // The drafts are those of the render in which the button was pressed. If the list refreshes
    // while the question is open, the number asked about and the slips sent still match.
    const { isConfirmed } = await dialogService.fire({
      icon: 'question',
      title: 'Setujui Semua?',
      text: `Anda akan menyetujui ${drafts.length} slip gaji untuk periode ${periode}.`,
      confirmButtonText: 'Ya, Setujui Semua',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    if (isConfirmed)
      await run(() => approve.mutateAsync(drafts), 'Berhasil', 'Seluruh slip gaji berhasil disetujui.');
  }

  async function throwAway(slip: Payslip) {
    // Tints the row for as long as the question is open, so it is clear which draft would go.
    setAsked(slip.id);
    const { isConfirmed } = await dialogService.fire({
      icon: 'warning',
      danger: true,
      restsOn: [],
      title: 'Tolak & Hapus Draft?',
      text: 'Draft ini akan dihapus permanen. Keuangan harus menginput ulang.',
      confirmButtonText: 'Ya, Hapus',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    // Cleared for either answer and before the write starts, so the tint never outlasts the
    // question.
    setAsked(null);
    if (isConfirmed)
      await run(() => reject.mutateAsync(slip), 'Dihapus', 'Draft slip gaji telah dibatalkan.');
  }

  // Approving one slip starts at once, while deleting asks first, as the draft is gone for good
  // afterwards. The table and the cards share these actions.
  const actions = (slip: Payslip): RowAction[] => [
    {
      label: 'Setujui',
      icon: Check,
      disabled: !isAllowed || isBusy,
      // The same mutation as for approving all, given a list of one.
      onClick: () => void run(() => approve.mutateAsync([slip]), 'Disetujui', 'Slip gaji telah disetujui.'),
    },
    {
      label: 'Tolak / Hapus',
      icon: Trash2,
      danger: true,
      disabled: !isAllowed || isBusy,
      onClick: () => void throwAway(slip),
    },
  ];
  const columns: Column<Payslip>[] = [
    {
      key: 'pegawai',
      title: 'Pegawai',
      cell: ({ detail }) => (
        <>
          <span className="max-sm:text-base">{detail.nama_guru}</span>
          <span className="block font-normal text-muted text-xs tabular-nums">
            {detail.jabatan || 'Staff'} • {detail.nip_nik}
          </span>
        </>
      ),
    },
    {
      key: 'jtm',
      title: 'JTM Efektif',
      numeric: true,
      // A slip without an attendance block reads "0 Jam" instead of failing.
      cell: ({ detail }) => `${detail.kehadiran?.jtm_efektif ?? 0} Jam`,
    },
    {
      key: 'pendapatan',
      title: 'Pendapatan',
      numeric: true,
      cell: ({ detail }) => <Money value={detail.pendapatan?.total ?? 0} />,
    },
    {
      key: 'potongan',
      title: 'Potongan',
      numeric: true,
      cell: ({ detail }) => <Money value={detail.potongan?.total ?? 0} />,
    },
    {
      key: 'thp',
      title: 'Take Home Pay',
      numeric: true,
      phone: 'side',
      cell: ({ detail }) => <Money value={detail.thp_bersih} strong className="max-sm:text-base" />,
    },
    {
      key: 'aksi',
      title: 'Aksi (Kepsek)',
      cell: slip => <RowActions className="gap-4!" actions={actions(slip)} />,
    },
  ];

  // The heading carries a tabIndex of -1 so that the code can focus it without adding a stop for
  // the Tab key. Of the two buttons for approving all, the upper one appears only when there is
  // something to approve, while the one in the footer stays and is disabled.
  return (
    <>
      <Card
        flush
        title={
          <span ref={heading} tabIndex={-1} className="outline-none">
            Menunggu Persetujuan
          </span>
        }
        actions={
          isAllowed &&
          drafts.length > 0 && (
            <Button size="sm" icon={CircleCheck} disabled={isBusy} onClick={() => void approveAll()}>
              SETUJUI SEMUA
            </Button>
          )
        }
      >
        <SlipTools periode={periode} onPeriode={onPeriode} search={search} onSearch={setSearch} />
        <div className="border-line border-t">
          <AsyncView
            query={slips}
            errorTitle="Gagal memuat data persetujuan"
            isEmpty={() => drafts.length === 0}
            empty={
              <EmptyState
                icon={CircleCheck}
                title="Tidak ada draft gaji yang menunggu persetujuan."
                text={`Yang diperiksa hanya periode ${periode}. Pilih bulan lain bila drafnya milik bulan itu.`}
              />
            }
          >
            {() => (
              <Table
                label="Menunggu Persetujuan"
                columns={columns}
                rows={drafts}
                rowKey={({ id }) => id}
                rowClass={({ id }) => (id === asked ? 'bg-accent-soft' : '')}
                card={slip => (
                  <>
                    <p className="mt-1 text-muted text-sm tabular-nums">
                      {slip.detail.kehadiran?.jtm_efektif ?? 0} Jam •{' '}
                      <Money value={slip.detail.pendapatan?.total ?? 0} /> -{' '}
                      <Money value={slip.detail.potongan?.total ?? 0} />
                    </p>
                    <RowActions labelled actions={actions(slip)} className="-mx-4 mt-3 -mb-3" />
                  </>
                )}
              />
            )}
          </AsyncView>
        </div>
      </Card>
      {!isAllowed && (
        <Notice className="mt-4">
          Mode Keuangan: Anda hanya dapat melihat draft. Kepsek yang berwenang menyetujui.
        </Notice>
      )}
      {/* Beside the assistant's button, whose corner it leaves free. */}
      <footer className="mt-4 flex flex-wrap items-center gap-x-3 gap-y-2 rounded-card border border-line bg-card px-4 py-3 md:sticky md:bottom-[calc(1rem-var(--page-end))] md:z-sticky md:shadow-float lg:px-5">
        <p className="min-w-min flex-1 text-muted text-xs sm:text-sm">
          Total Pencairan Menunggu Validasi
          <Money
            value={slips.data && total}
            strong
            className="block text-base text-ink leading-snug sm:text-lg"
          />
        </p>
        <Button
          variant="primary"
          busy={approve.isPending}
          disabled={!isAllowed || drafts.length === 0}
          onClick={() => void approveAll()}
        >
          Setujui Seluruh Draft
        </Button>
      </footer>
    </>
  );
}
