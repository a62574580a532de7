/*
 * Lists one student's deposits and withdrawals with their totals, prints them as a passbook and
 * opens a single entry for correction. The student handed in is a snapshot from a list; the
 * history query reads balance, sums and entries anew and lays them over it. Header, figures, print
 * and correction form all take that merged student, so they agree with each other. A successful
 * correction is reported through onChange, and the parent does the refreshing.
 */
import { useQuery } from '@tanstack/react-query';
import { PencilLine, PiggyBank, Printer } from 'lucide-react';
import { useState } from 'react';
import { AsyncView } from '@/ui/AsyncView';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { IconButton } from '@/ui/IconButton';
import { Money } from '@/ui/Money';
import { Panel } from '@/ui/Panel';
import { SkeletonList } from '@/ui/Skeleton';
import { formatCurrency } from '../../shared/keuanganUtils';
import { isDeposit } from '../history';
import { clockOf, fullDay } from '../moments';
import { KoreksiTabunganModal } from './KoreksiTabunganModal';
import { passbookHtml } from './passbook';
import { mutasiTabungan, type SavingsBalance } from './queries';

interface SavingsHistoryProps {
  idSekolah: string;
  namaPetugas: string;
  /**
   * Only the nis is used for reading; the other fields fill the header until the history has
   * arrived.
   */
  student: SavingsBalance;
  onClose: () => void;
  /** An entry was corrected or taken out. */
  onChange: () => void;
}

/** A student's savings as a bank statement. */
export function SavingsHistory({ idSekolah, namaPetugas, student, onClose, onChange }: SavingsHistoryProps) {
  const history = useQuery(mutasiTabungan(idSekolah, student.nis));
  // Holds the id and not the entry, so that a refetch can't leave an old copy in the form. The
  // empty string means that no entry is chosen.
  const [chosenId, setChosenId] = useState('');
  // The fallback has no saldo on purpose of the merge below: until the history is read, the
  // balance of the snapshot stays visible, while the sums stand at 0.
  const { entries, ...totals } = history.data ?? { entries: [], setor: 0, tarik: 0 };
  // The later spread wins, so a balance that has just been read replaces the one from the list. If
  // the student has no balance row, the history brings saldo 0 but no name or class, and those of
  // the snapshot remain.
  const current = { ...student, ...totals };
  // Looked up in each render: after a refetch the form gets the corrected entry, and if the entry
  // is no longer among those read, chosen is undefined and the form disappears by itself.
  const chosen = entries.find(({ id }) => id === chosenId);

  // The print module is loaded only on the first print. The entries go in as they were read,
  // newest first, which is the order that passbookRows relies on. The button is disabled while
  // there are none, and that covers the time before the history is loaded.
  async function handleCetakMutasi() {
    const { hybridPrintHtml } = await import('@/core/documents/hybridPrint');
    await hybridPrintHtml(passbookHtml(current, entries), `Mutasi_Tabungan_${current.nama}`, false, true, {
      restsOn: [mutasiTabungan(idSekolah, student.nis).queryKey],
    });
  }

  return (
    <Panel
      open
      onClose={onClose}
      size="lg"
      flush
      title={current.nama}
      note={`${current.kelas} • ${student.nis} • Saldo: ${formatCurrency(current.saldo)}`}
      tools={
        <IconButton
          icon={Printer}
          label="Cetak Mutasi"
          disabled={entries.length === 0}
          onClick={() => void handleCetakMutasi()}
        />
      }
    >
      <AsyncView
        query={history}
        errorTitle="Riwayat tabungan belum bisa dimuat"
        loading={
          <div className="px-4 sm:px-6">
            <SkeletonList rows={5} />
          </div>
        }
        isEmpty={data => data.entries.length === 0}
        empty={
          <EmptyState
            icon={PiggyBank}
            title="Belum Ada Riwayat"
            text="Siswa ini belum memiliki transaksi tabungan."
          />
        }
      >
        {() => (
          <>
            <div className="px-4 pb-4 sm:px-6">
              <Figures
                label="Mutasi"
                amounts
                figures={[
                  { key: 'in', label: 'Total Setor', value: <Money value={current.setor} /> },
                  { key: 'out', label: 'Total Tarik', value: <Money value={current.tarik} /> },
                ]}
              />
            </div>
            <ul className="divide-y divide-line border-line border-t">
              {entries.map(entry => (
                <li
                  key={entry.id}
                  className="flex items-center gap-3 py-2.5 pr-2 pl-4 text-sm sm:pr-4 sm:pl-6"
                >
                  <div className="min-w-0 flex-1">
                    <p>
                      {fullDay(entry.created_at)} • {clockOf(entry.created_at)}
                    </p>
                    {entry.keterangan && (
                      <p className="break-words text-muted text-xs">📝 {entry.keterangan}</p>
                    )}
                  </div>
                  <p className="shrink-0 text-right">
                    <Money value={entry.nominal} way={isDeposit(entry) ? 'in' : 'out'} />
                    <span className="block text-muted text-xs">{entry.jenis.toUpperCase()}</span>
                  </p>
                  <IconButton
                    icon={PencilLine}
                    label="Koreksi / Ubah Transaksi Ini"
                    onClick={() => setChosenId(entry.id)}
                  />
                </li>
              ))}
            </ul>
          </>
        )}
      </AsyncView>
      {chosen && (
        <KoreksiTabunganModal
          key={chosen.id}
          idSekolah={idSekolah}
          namaPetugas={namaPetugas}
          student={current}
          transaksi={chosen}
          onClose={() => setChosenId('')}
          onSuccess={onChange}
        />
      )}
    </Panel>
  );
}
