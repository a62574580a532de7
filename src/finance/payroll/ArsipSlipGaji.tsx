/*
 * Lists one month's slips that are past the draft stage and lets each be printed or sent by
 * WhatsApp. A single query supplies the slips; search and status narrow them, and the result feeds
 * both the table and the cards. Both actions carry a check that finds the slip again by its id in
 * the newest list. Sending is also what moves an approved slip on to paid, while printing leaves
 * the status alone. The month belongs to the parent, so a change made here goes up through the
 * callback.
 */
import { useQuery } from '@tanstack/react-query';
import { CircleCheck, FileText, MessageCircle, Printer } from 'lucide-react';
import { useState } from 'react';
import { useNewest } from '@/core/backend/useNewest';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Money } from '@/ui/Money';
import { type RowAction, RowActions } from '@/ui/RowActions';
import { type Column, Table } from '@/ui/Table';
import { useFinanceLetterhead } from '../documents/financeLetterhead';
import { useMarkPaid } from './mutations';
import type { SlipTabProps } from './PersetujuanGaji';
import { findPayslips, type Payslip, payslipText } from './payslip';
import { monthlySlips } from './queries';
import { SlipGajiPrint } from './SlipGajiPrint';
import { SlipTools } from './SlipTools';

/** Approved and paid slips of a month, to print or to send. */
export function ArsipSlipGaji({ idSekolah, periode, onPeriode }: SlipTabProps) {
  const slips = useQuery(monthlySlips(idSekolah, periode));
  const [search, setSearch] = useState('');
  const [printed, setPrinted] = useState<Payslip | null>(null);
  const markPaid = useMarkPaid(idSekolah);
  // Read while the list is looked at: a slip prints at once.
  const letterhead = useFinanceLetterhead(idSekolah);
  // Empty when there is no session or the session has no school name; the message text is then
  // built without one.
  const school = useSession()?.nama_sekolah ?? '';

  // What is handed on is a function, so the list is searched when the check runs and not when the
  // row was drawn. It yields undefined once the slip has left the list.
  const newest = useNewest(slips.data);
  /** Colleagues may be at work on other slips. */
  const asListed = (id: string) => () => newest()?.find(slip => slip.id === id);

  // A falsy answer from the sending step ends here, so the status stays untouched. A slip that is
  // already paid can be sent again without a second write.
  async function send(slip: Payslip) {
    if (!(await sendWhatsApp(payslipText(slip, school), null, asListed(slip.id)))) return;
    // Whoever gets the slip has been paid. If the mark fails, the slip stays as it was and can be sent again.
    if (slip.detail.status === 'Approved') markPaid.mutate(slip);
  }

  // Of a draft, an approved and a paid slip, two rows remain. While the query has no data yet,
  // this works on an empty list.
  const found = findPayslips(slips.data ?? [], search).filter(({ detail }) => detail.status !== 'Draft');
  const actions = (slip: Payslip): RowAction[] => [
    {
      label: 'Cetak PDF',
      icon: Printer,
      disabled: !letterhead,
      // The copy makes a new object at each press. With the same reference React would see no
      // change of state, and printing one slip twice in a row would do nothing the second time.
      onClick: () => setPrinted({ ...slip }),
    },
    { label: 'Kirim via WhatsApp', icon: MessageCircle, onClick: () => send(slip) },
  ];
  const columns: Column<Payslip>[] = [
    {
      key: 'pegawai',
      title: 'Pegawai',
      cell: ({ detail }) => (
        <>
          {detail.nama_guru}
          <span className="block font-normal text-muted text-xs">{detail.jabatan || 'Pegawai'}</span>
        </>
      ),
    },
    {
      key: 'status',
      title: 'Status',
      cell: ({ detail: { status } }) => <StatusBadge status={status} />,
    },
    {
      key: 'pemasukan',
      title: 'Total Pemasukan',
      numeric: true,
      cell: ({ detail }) => <Money value={detail.pendapatan?.total ?? 0} />,
    },
    {
      key: 'potongan',
      title: 'Total Potongan',
      numeric: true,
      // The minus is plain text in front of the amount; the stored total is passed on as it is, or
      // 0 when the slip has no deductions block.
      cell: ({ detail }) => (
        <>
          - <Money value={detail.potongan?.total ?? 0} />
        </>
      ),
    },
    {
      key: 'thp',
      title: 'Take Home Pay',
      numeric: true,
      phone: 'side',
      // Taken from the slip as stored, not worked out again from the two totals beside it.
      cell: ({ detail }) => <Money value={detail.thp_bersih} strong />,
    },
    {
      key: 'aksi',
      title: 'Aksi',
      cell: slip => <RowActions actions={actions(slip)} />,
    },
  ];

  return (
    <Card flush title="Arsip & Riwayat">
      <SlipTools periode={periode} onPeriode={onPeriode} search={search} onSearch={setSearch} />
      <div className="border-line border-t">
        <AsyncView
          query={slips}
          errorTitle="Gagal memuat arsip gaji"
          isEmpty={() => found.length === 0}
          empty={<EmptyState icon={FileText} title="Tidak ada riwayat slip gaji di periode ini." />}
        >
          {() => (
            <Table
              label="Arsip & Riwayat"
              columns={columns}
              rows={found}
              rowKey={({ id }) => id}
              card={slip => (
                <div className="mt-1 flex items-center justify-between gap-2">
                  <StatusBadge status={slip.detail.status} />
                  <RowActions actions={actions(slip)} className="relative -my-2 -mr-2" />
                </div>
              )}
            />
          )}
        </AsyncView>
      </div>
      {printed && letterhead && (
        <SlipGajiPrint letterhead={letterhead} slip={printed} restsOn={asListed(printed.id)} />
      )}
    </Card>
  );
}

/**
 * Only the exact text "Paid" gets the green badge; whatever else the status says is shown as
 * written in the neutral tone.
 */
const StatusBadge = ({ status }: { status: string }) =>
  status === 'Paid' ? (
    <Badge tone="good" icon={CircleCheck}>
      {status}
    </Badge>
  ) : (
    <Badge tone="info">{status}</Badge>
  );
