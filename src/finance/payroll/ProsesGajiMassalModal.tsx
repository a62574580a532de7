/*
 * Calculates a month's pay for the whole staff in one panel and issues the result as drafts. The
 * staff query feeds the run hook, which keeps the rows, ticks, extra columns and month; take-home
 * pay is derived from it at each render and shown as a list on phones or a matrix elsewhere.
 * Records can be pulled in first to fill the rows. Submitting builds the slips, looks for earlier
 * ones, asks for confirmation and writes. Two flags keep pulling and issuing from overlapping.
 */
import { useQuery } from '@tanstack/react-query';
import { CalendarSync } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { isNetworkError } from '@/core/backend/filters';
import { useNewEntry } from '@/core/backend/writes';
import { describeShared } from '@/core/lib/ownRows';
import { messageOf } from '@/core/lib/text';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { Money } from '@/ui/Money';
import { MonthField } from '@/ui/MonthField';
import { Notice } from '@/ui/Notice';
import { readWhole } from '@/ui/numbers';
import { Panel } from '@/ui/Panel';
import { useIsPhone } from '@/ui/useMediaQuery';
import { askName } from './ComponentFields';
import { useIssuePayslips } from './mutations';
import { payslipOf } from './payslip';
import { allStaff, readPresence } from './queries';
import { RunList } from './RunList';
import { RunMatrix } from './RunMatrix';
import { monthOf, type RunColumns, takeHomePay } from './run';
import { usePayrollRun } from './usePayrollRun';
import { useSecondSlips } from './useSecondSlips';

interface ProsesGajiMassalModalProps {
  idSekolah: string;
  onClose: () => void;
  /** With the month whose drafts now wait. */
  onSuccess: (periode: string) => void;
}

/**
 * Keyed by the kinds of column, so the type check demands a text here as soon as another kind is
 * added.
 */
const QUESTIONS: Record<keyof RunColumns, { title: string; label: string; placeholder: string }> = {
  pendapatan: {
    title: 'Tambah Pemasukan Tambahan',
    label: 'Nama Pemasukan (cth: Tunjangan Jabatan, Lembur)',
    placeholder: 'Masukkan nama pemasukan...',
  },
  potongan: {
    title: 'Tambah Kolom Potongan',
    label: 'Nama Potongan (cth: Koperasi, Arisan)',
    placeholder: 'Masukkan nama potongan...',
  },
};

/** The month's pay of the whole staff: pull the records, correct what they don't know, issue the drafts. */
export function ProsesGajiMassalModal({ idSekolah, onClose, onSuccess }: ProsesGajiMassalModalProps) {
  const staff = useQuery(allStaff(idSekolah));
  const run = usePayrollRun(staff.data);
  const { periode } = run;
  const [isPulling, setPulling] = useState(false);
  // The month the records were pulled for, undefined before the first pull. It can differ from the
  // selected month, and submitting compares the two.
  const pulled = run.pulled?.periode;
  /** Dead from the first press until the drafts are on the screen: a second run would make as many again. */
  const [isIssuing, setIssuing] = useState(false);
  const issue = useIssuePayslips(idSekolah);
  const findSecond = useSecondSlips(idSekolah);
  const isPhone = useIsPhone();

  // Holds an entry for every row, ticked or not, so the views and the total read the same figures.
  const pay = new Map(run.rows.map(row => [row.id, takeHomePay(row, run.columns)]));
  // Keeps the ticked rows that have a rate and carries the rate along as non-null. Of 40 rows with
  // 38 ticked, one of them without a rate, 37 are chosen.
  const chosen = run.rows.flatMap(row =>
    row.tarif && run.ticked.has(row.id) ? [{ row, tarif: row.tarif }] : [],
  );
  // The lookup can't miss, because the chosen rows are a subset of those the map was built from.
  const total = chosen.reduce((sum, { row }) => sum + pay.get(row.id)!, 0);

  async function handleTarikAbsensiPiket() {
    if (isPulling) return;
    setPulling(true);
    try {
      // Reading and matching both use the month selected at the press, even if another one is
      // picked while the records load.
      const records = run.match(await readPresence(idSekolah, periode), periode);
      // The rate is asked for only when substitute lessons were found. Skipping that question
      // gives 0 and doesn't cancel the pull: the records are applied either way.
      records.apply(records.inval > 0 ? await askRate(records.inval, periode) : 0);
      // A text about shared names calls for a dialog that needs an answer; without one, a corner
      // message disappears after 2.6 seconds. The trim removes the leading space that an empty
      // text would leave.
      const shared = describeShared(records.senama);
      void dialogService.fire({
        ...(shared
          ? { icon: 'warning', title: 'Periksa Nama yang Sama' }
          : {
              toast: true,
              position: 'top-end',
              icon: 'success',
              title: 'Sinkronisasi Selesai',
              timer: 2600,
              showConfirmButton: false,
            }),
        text: `${shared} Data beban jam (Jadwal Master), izin/alpa yang tercatat (Absensi Guru; hari tanpa presensi tidak dihitung), dan ${records.inval} sesi inval (Piket) berhasil ditarik untuk ${records.known} pegawai.`.trim(),
      });
    } catch (error) {
      const message = messageOf(error) || 'Tidak dapat memuat data Absensi/Piket.';
      void dialogService.fire('Gagal Menarik Data', message, 'error');
    } finally {
      // Runs after success and failure alike. The closing message isn't awaited, so the button is
      // free again while the message is still showing.
      setPulling(false);
    }
  }

  async function addColumn(kind: keyof RunColumns) {
    // Gets the name already trimmed, so "Lembur " is refused when "Lembur" exists. The comparison
    // is exact, and "lembur" would pass as a new column. Null means the name can be used.
    const refuse = (name: string) => {
      if (!name) return 'Nama kolom tidak boleh kosong!';
      return run.columns[kind].includes(name) ? 'Nama kolom sudah ada!' : null;
    };
    const name = await askName({ ...QUESTIONS[kind], refuse });
    if (name) run.addColumn(kind, name);
  }

  const entryOf = useNewEntry();

  // The order matters: lock, build the slips, look for earlier ones, ask, write. Each way out
  // after the lock has to release it, except success, where the parent closes the panel.
  async function submit() {
    if (isIssuing) return;
    if (chosen.length === 0)
      return void dialogService.fire('Peringatan', 'Pilih minimal 1 pegawai untuk diproses.', 'warning');
    // Set before the first await, so the lookup and the question are covered as well as the write.
    setIssuing(true);
    // Built before the question, so what gets written is what the user confirmed. The lookup and
    // the write receive the same objects with the same ids.
    const slips = chosen.map(({ row, tarif }) => ({
      id: entryOf(tarif.nip_nik).id,
      periode,
      detail: payslipOf(row, tarif, monthOf(row, run.columns)),
    }));
    const existing = await findSecond(periode, slips);
    // Null from the lookup ends the run before anything is asked or written. Any other result is
    // text for the question, and an empty one adds nothing.
    if (existing === null) return setIssuing(false);
    // If records were pulled for 2025-03 and the month was then changed to 2025-04, the question
    // warns that the hours belong to March. With nothing pulled, or the same month, it stays
    // empty.
    const other =
      !pulled || pulled === periode
        ? ''
        : `Jam, izin, alpa, dan inval yang terisi adalah milik ${pulled}, bukan ${periode}.`;
    const { isConfirmed } = await dialogService.fire({
      icon: existing || other ? 'warning' : 'question',
      title: 'Proses Gaji Massal?',
      text: `Anda akan menerbitkan ${chosen.length} slip gaji untuk periode ${periode}. Status akan menjadi DRAFT (Menunggu Persetujuan). ${[other, existing].filter(Boolean).join(' ')}`,
      confirmButtonText: 'Ya, Proses Sekarang!',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return setIssuing(false);
    try {
      await issue.mutateAsync(slips);
    } catch (error) {
      void dialogService.fire('Gagal', `Terjadi kesalahan sistem: ${messageOf(error)}`, 'error');
      // Most likely somebody else has issued a slip meanwhile, and an advance is smaller now.
      if (!isNetworkError(error)) run.updateTariffs((await staff.refetch()).data ?? []);
      // After an error that isn't a network failure, this is reached only once the refreshed rates
      // are in the run, so the next attempt can't start from the old ones. The panel stays open
      // with its rows.
      return setIssuing(false);
    }
    dialogService.toast('Berhasil!', 'success', `${chosen.length} Slip Gaji berhasil dibuat sebagai DRAFT.`);
    // The month the slips were built with, which lets the parent open the approval list where they
    // are.
    onSuccess(periode);
  }

  // Built once and placed either in the panel's header or, on a phone, above the list. Pulling is
  // blocked while slips are being issued, as it would change rows that are already on their way.
  const controls = (
    <>
      <Button
        icon={CalendarSync}
        title="Tarik otomatis Beban Jam (Jadwal), Izin/Alpa yang tercatat (Absensi Guru), dan Sesi Inval (Piket)"
        busy={isPulling}
        disabled={!run.isReady || isIssuing}
        onClick={() => void handleTarikAbsensiPiket()}
      >
        {isPulling ? 'Menarik...' : 'Tarik Absensi & Piket'}
      </Button>
      <span className="flex items-center gap-2 text-sm">
        <span className="text-muted max-sm:sr-only">Periode:</span>
        <MonthField
          aria-label="Periode"
          value={periode}
          onChange={run.setPeriode}
          className="w-42 font-semibold"
        />
      </span>
    </>
  );
  // One set of props for both layouts, so the list and the matrix work on the same run and show
  // the same pay.
  const view = {
    run,
    pay,
    disabled: isIssuing,
    onAddColumn: (kind: keyof RunColumns) => void addColumn(kind),
  };

  // While slips are being issued the panel can't be dismissed and its close button is disabled, so
  // it is still there to report a failure.
  return (
    <Panel
      open
      onClose={onClose}
      dismissible={!isIssuing}
      closesByButton
      toFill
      size="full"
      flush
      title="Proses Gaji Massal"
      note="Input JTM dan hitung THP untuk seluruh pegawai"
      tools={!isPhone && <span className="mr-3 flex items-center gap-4">{controls}</span>}
      footer={
        <>
          <dl className="mr-auto flex gap-6 text-sm max-sm:w-full max-sm:flex-none! max-sm:justify-between">
            <div>
              <dt className="text-muted text-xs">Pegawai Dipilih</dt>
              <dd className="font-semibold text-base tabular-nums">
                {chosen.length} <span className="font-normal text-muted">/ {run.rows.length}</span>
              </dd>
            </div>
            <div className="max-sm:text-right">
              <dt className="text-muted text-xs">Estimasi Total Pencairan</dt>
              <dd className="text-base">
                <Money value={total} strong />
              </dd>
            </div>
          </dl>
          <Button onClick={onClose} disabled={isIssuing} className="max-sm:max-w-24">
            Tutup
          </Button>
          <Button
            variant="primary"
            busy={isIssuing}
            disabled={chosen.length === 0 || isPulling}
            onClick={() => void submit()}
          >
            Jadikan Draft & Approval
          </Button>
        </>
      }
    >
      <AsyncView
        query={staff}
        errorTitle="Data pegawai belum bisa dimuat"
        loading={<p className="py-24 text-center text-muted">Mempersiapkan data master...</p>}
        empty={<EmptyState title="Tidak ada data pegawai ditemukan." />}
      >
        {() => (
          <>
            {run.rows.length > 0 && run.rows.every(({ tarif }) => !tarif) && (
              <Notice className="mx-4 mb-3 sm:mx-6">
                Belum ada pegawai yang memiliki tarif. Tutup layar ini, lalu isi tarif tiap pegawai di "Master
                & Tarif" lewat tombol "Setel Tarif Gaji".
              </Notice>
            )}
            {isPhone && <div className="flex gap-2 px-4 pb-3 *:flex-1">{controls}</div>}
            {isPhone ? <RunList {...view} /> : <RunMatrix {...view} />}
          </>
        )}
      </AsyncView>
    </Panel>
  );
}

/** What a substitute gets for a lesson; 0 for nothing. */
async function askRate(lessons: number, periode: string): Promise<number> {
  const { isConfirmed, value } = await dialogService.fire<string>({
    icon: 'question',
    title: 'Sesi Inval Piket Terdeteksi',
    text: `Ditemukan ${lessons} sesi guru pengganti (inval) pada ${periode}. Masukkan tarif honor per jam inval (kosongkan/0 jika tidak ingin menambahkan kolom Honor Inval):`,
    input: 'text',
    inputAttributes: { inputMode: 'numeric' },
    // An empty field is accepted because it means no fee. Other text must read as a whole number;
    // "abc" gives null and is refused with the hint.
    inputValidator: text =>
      text.trim() && readWhole(text) === null ? 'Tulis tarif dengan angka saja, misalnya 25.000.' : null,
    inputPlaceholder: 'Contoh: 25000',
    confirmButtonText: 'Terapkan Honor Inval',
    showCancelButton: true,
    cancelButtonText: 'Lewati Inval',
  });
  // Skipping the question, an empty field and 0 all end as 0, and a negative number is raised to
  // 0. Entering 25000 and confirming returns 25000.
  return Math.max(0, (isConfirmed && readWhole(value ?? '')) || 0);
}
