/*
 * Runs the closing of a semester from one dialog: choose the period, see its counts, optionally
 * back up and confirm a deletion, then hand the work to the server function "semester-archiver".
 * Bundling alone needs a finished count with active students. Deleting daily rows also needs a
 * backup downloaded for exactly this period, then the typed phrase. The backup's starting moment
 * is kept and sent along with the final call. The conditions are enforced twice, by the disabled
 * button and inside the mutation.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import { CircleCheck, Download } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { logActivity } from '@/core/audit/logger';
import { callFunction } from '@/core/backend/functions';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { unprintedClasses } from '@/core/lib/schoolPeriods';
import { messageOf } from '@/core/lib/text';
import { DEFAULT_KKM } from '@/core/session/kkm';
import { isNative } from '@/core/shell/nativeShell';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { CountField } from '@/ui/CountField';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { isUnread } from '@/ui/isUnread';
import { Panel } from '@/ui/Panel';
import { hasRefused } from '@/ui/refused';
import { TextField } from '@/ui/TextField';
import type { SchoolPeriod } from '../periodReads';
import { backupName, joinPages, readBackup } from './backup';
import { PeriodSummary } from './PeriodSummary';
import { periodPreview } from './periodPreview';

/**
 * Compared after trimming and upper-casing, so " tutup semester " is accepted as well, but a
 * missing or doubled inner space is not.
 */
const PHRASE = 'TUTUP SEMESTER';
const whole = (value: number) => value.toLocaleString('id-ID');

/**
 * The server's account of what it did. The deleted rows are read only when purged is true, and a
 * missing total is shown as 0.
 */
interface Outcome {
  bundled_students: number;
  below_kkm_students: number;
  purged: boolean;
  deleted_rows?: { total?: number };
}

export interface TutupSemesterModalProps {
  isOpen: boolean;
  onClose: () => void;
  idSekolah: string;
  defaultTahunAjaran: string;
  defaultSemester: string;
  defaultKkm?: number;
  kurikulum?: string;
  /** Noted as who closed the semester. */
  namaPetugas: string;
  /** After the semester was closed: every figure on screen may have changed. */
  onCompleted?: () => void;
}

/** Closes a semester: bundles it into the students' archives and, when asked to, deletes its daily rows. */
export function TutupSemesterModal(props: TutupSemesterModalProps) {
  // Unmounting on close throws away the typed phrase and the remembered backup, so neither carries
  // over to the next opening. With a key such as "2025/2026 Ganjil 75", a changed default does the
  // same while the dialog is open.
  const { isOpen, defaultTahunAjaran, defaultSemester, defaultKkm } = props;
  // Every opening, and every change of what it starts with, begins afresh.
  return isOpen ? (
    <Closing key={`${defaultTahunAjaran} ${defaultSemester} ${defaultKkm}`} {...props} />
  ) : null;
}

function Closing({
  onClose,
  idSekolah,
  defaultTahunAjaran,
  defaultSemester,
  defaultKkm,
  kurikulum = 'MERDEKA',
  namaPetugas,
  onCompleted,
}: TutupSemesterModalProps) {
  const [tahunAjaran, setTahunAjaran] = useState(defaultTahunAjaran);
  // The default arrives as a free string; whatever isn't exactly "Genap" starts as "Ganjil".
  const [semester, setSemester] = useState<'Ganjil' | 'Genap'>(
    defaultSemester === 'Genap' ? 'Genap' : 'Ganjil',
  );
  // A default of 0 also falls back to DEFAULT_KKM, in keeping with the field's minimum of 1.
  const [kkm, setKkm] = useState(defaultKkm || DEFAULT_KKM);
  const [purges, setPurges] = useState(false);
  const [phrase, setPhrase] = useState('');
  // File name and starting moment of the latest backup. They are set together, so the moment sent
  // with a deletion belongs to the file that unlocked it.
  const [saved, setSaved] = useState({ name: '', since: '' });

  const period: SchoolPeriod = { idSekolah, tahunAjaran, semester };
  // The file name doubles as the identity of the period. For school SMA_1, 2025/2026 and Ganjil it
  // is "Arsip_Mentah_SMA_1_2025-2026_Ganjil.json"; switching to Genap locks the deletion again,
  // and switching back unlocks it without another download.
  const periodKey = backupName(period);
  // A backup counts for its own period alone, also when the choice changes while it is still on its way.
  const hasBackup = saved.name === periodKey;

  const preview = useQuery(periodPreview(period));
  // Success alone isn't enough: the query keeps the previous period's figures as a placeholder and
  // reports success with them. Fetching is excluded too, so a recount blocks the button until its
  // numbers are in.
  const isCounted = preview.isSuccess && !preview.isPlaceholderData && !preview.isFetching;
  const counts = preview.data;
  // Waits for the count, so a half-typed year doesn't send this query as well.
  const printed = useQuery({
    ...unprintedClasses(idSekolah, { tahun_ajaran: tahunAjaran, semester }),
    enabled: isCounted,
  });
  // Written as "not above 0" so that a missing number counts as empty too: undefined > 0 is false,
  // which gives true here. Before a count is finished this is false, which is why isReady asks for
  // isCounted separately.
  const isEmpty = isCounted && !(counts!.activeStudents > 0);

  const downloadRawBackup = useMutation({
    networkMode: 'always',
    // The period comes in as an argument, fixed at the click. Changing the dropdown during a long
    // download therefore can't put the wrong period's name on the file.
    mutationFn: async (asked: SchoolPeriod) => {
      // The phone shell can't keep a file of this size, and nothing may be deleted without one.
      if (isNative()) throw new Error('Buka aplikasi di browser komputer untuk mengunduh backup ini.');
      const name = backupName(asked);
      let since = '';
      // readBackup is a generator, so this line requests nothing yet. The callback sets the moment
      // when joinPages pulls the first page, and that is why it may be read only after the awaited
      // download.
      const pages = readBackup(asked, begun => {
        since = begun;
      });
      await hybridDownloadBlob(await joinPages(pages), name, []);
      return { name, since };
    },
    // Reached only once the download call has resolved. A failure on any page leaves the former
    // backup, if there was one, in force.
    onSuccess: backup => {
      setSaved(backup);
      dialogService.toast('File backup lokal berhasil diunduh');
    },
    onError: error =>
      dialogService.fire('Gagal Unduh Backup', messageOf(error) || 'Terjadi kesalahan', 'error'),
  });

  const runSemesterBundle = useMutation({
    networkMode: 'always',
    // Repeats the button's conditions at the moment of running, with a message for each;
    // isConfirmed is declared further down but has its value by the time this is called.
    mutationFn: async () => {
      if (!isCounted || isEmpty)
        throw new Error(
          'Tidak ada siswa aktif yang terdeteksi. Proses dibatalkan otomatis demi keamanan data.',
        );
      if (purges && !hasBackup)
        throw new Error('Unduh file Backup Lokal terlebih dahulu sebelum menghapus data harian');
      if (purges && !isConfirmed)
        throw new Error('Ketik TUTUP SEMESTER dengan benar untuk konfirmasi penghapusan log harian');
      // The period is the one on screen, and with a deletion hasBackup has just tied it to the
      // saved file. The field "sejak" carries that backup's starting moment.
      const { data, error } = await callFunction<{ result: Outcome }>('semester-archiver', {
        action: 'execute_bundle',
        ...period,
        kkmDefault: kkm,
        kurikulum,
        purgeDaily: purges,
        sejak: saved.since,
        petugas: namaPetugas,
      });
      // A reply without data counts as a failure even when no error came with it.
      if (error || !data) throw new Error(error ?? 'Proses bundling gagal');
      return data.result;
    },
    // The log entry isn't awaited, so a slow log holds nothing up. The caller is told to refresh
    // before the dialog closes, and the result is shown last, by the dialog service, which doesn't
    // depend on this component still being mounted.
    onSuccess: result => {
      void logActivity(
        'UPDATE',
        'E-Raport',
        `Tutup semester ${tahunAjaran} ${semester} (siswa: ${result.bundled_students}, purge: ${result.purged})`,
      );
      onCompleted?.();
      onClose();
      const rest = result.purged
        ? `Baris Harian Dibersihkan: ${whole(result.deleted_rows?.total ?? 0)} baris`
        : 'Mode Bundling Aman: Arsip rapor & estafet tersimpan tanpa menghapus log harian.';
      void dialogService.fire(
        'Bundling Semester Selesai!',
        `Siswa Diarsipkan: ${result.bundled_students} siswa\nEstafet Belum KKM: ${result.below_kkm_students} siswa\n${rest}`,
        'success',
      );
    },
    onError: error => dialogService.fire('Gagal Memproses', messageOf(error) || 'Terjadi kesalahan', 'error'),
  });
  const isConfirmed = phrase.trim().toUpperCase() === PHRASE;
  // Without deletion, neither backup nor phrase matters. With it, 300 active students and the
  // right phrase still give false until the backup's name equals the current period's.
  const isReady = isCounted && !isEmpty && (!purges || (hasBackup && isConfirmed));

  return (
    <Panel
      open
      size="lg"
      onClose={onClose}
      title="Bundling Rapor & Tutup Semester"
      note="Ringkas nilai/absen ke Arsip Rapor + Estafet Wali Kelas berikutnya"
      footer={
        <>
          <Button onClick={onClose}>Batal</Button>
          <Button
            variant={purges ? 'danger' : 'primary'}
            disabled={!isReady}
            busy={runSemesterBundle.isPending}
            onClick={() => hasRefused() || runSemesterBundle.mutate()}
          >
            {runSemesterBundle.isPending
              ? 'Memproses Bundling...'
              : purges
                ? 'Bundling & Bersihkan Log Harian'
                : 'Simpan Bundel Rapor & Estafet'}
          </Button>
        </>
      }
    >
      <div className="space-y-5">
        <div className="grid grid-cols-2 gap-3 sm:grid-cols-3">
          <TextField
            label="Tahun Ajaran"
            placeholder="2025/2026"
            preset
            value={tahunAjaran}
            onChange={setTahunAjaran}
          />
          <CustomDropdown
            label="Semester"
            options={['Ganjil', 'Genap']}
            value={semester}
            onChange={setSemester}
          />
          <CountField
            label="Batas KKM Estafet"
            min={1}
            max={100}
            empty={DEFAULT_KKM}
            value={kkm}
            onChange={setKkm}
            className="max-sm:col-span-2"
          />
        </div>

        <PeriodSummary
          preview={preview}
          isCounted={isCounted}
          isEmpty={isEmpty}
          unprinted={printed.data ?? (isUnread(printed) ? null : [])}
          kkm={kkm}
        />

        <Checkbox
          label={<span className="font-medium">Sekalian Hapus Log Harian Mentah (Hemat Database 90%+)</span>}
          hint="Biarkan tidak dicentang jika hanya ingin memperbarui bundel Arsip Rapor & Estafet Wali Kelas. Centang hanya saat semester resmi berakhir."
          checked={purges}
          onChange={next => {
            setPurges(next);
            // Unticking clears the phrase, so ticking again asks for a new confirmation; the
            // backup stays valid, as its period hasn't changed.
            if (!next) setPhrase('');
          }}
        />

        {purges && (
          <section className="space-y-4 rounded-card border border-trouble-line bg-trouble-soft p-4">
            <p className="text-sm">
              Pengaman Wajib sebelum menghapus <b>{whole(isCounted ? counts!.totalDailyRows : 0)}</b> baris
              harian:
            </p>
            <Button
              wide
              icon={hasBackup ? CircleCheck : Download}
              busy={downloadRawBackup.isPending}
              onClick={() => downloadRawBackup.mutate(period)}
            >
              {downloadRawBackup.isPending
                ? 'Menyiapkan File Backup (10 Tabel)...'
                : hasBackup
                  ? '1. Backup Lokal Sudah Terunduh (.json)'
                  : '1. Unduh Arsip Dingin Lokal Lengkap (.json — 10 Tabel)'}
            </Button>
            <TextField
              label="2. Ketik “TUTUP SEMESTER” untuk Konfirmasi"
              placeholder={PHRASE}
              autoComplete="off"
              value={phrase}
              onChange={setPhrase}
            />
          </section>
        )}
      </div>
    </Panel>
  );
}
