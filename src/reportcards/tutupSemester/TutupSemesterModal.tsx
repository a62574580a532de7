import { keepPreviousData, queryOptions, useMutation, useQuery } from '@tanstack/react-query';
import { CircleCheck, Download, RotateCw, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { logActivity } from '@/core/audit/logger';
import { callFunction } from '@/core/backend/functions';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { unprintedClasses } from '@/core/lib/schoolPeriods';
import { messageOf } from '@/core/lib/text';
import { isNative } from '@/core/shell/nativeShell';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { Figures } from '@/ui/Figures';
import { Notice } from '@/ui/Notice';
import { NumberField } from '@/ui/NumberField';
import { Panel } from '@/ui/Panel';
import { Select } from '@/ui/Select';
import { TextField } from '@/ui/TextField';
import type { SchoolPeriod } from '../periodReads';
import { backupName, joinPages, readBackup } from './backup';

const PHRASE = 'TUTUP SEMESTER';
const whole = (value: number) => value.toLocaleString('id-ID');

interface Counts {
  activeStudents: number;
  nilaiRows: number;
  absensiRows: number;
  totalDailyRows: number;
}

interface Outcome {
  bundled_students: number;
  below_kkm_students: number;
  purged: boolean;
  deleted_rows?: { total?: number };
}

const YEAR = /^\d{4}\/\d{4}$/;

const periodPreview = (period: SchoolPeriod) =>
  queryOptions({
    queryKey: ['semester-archiver-preview', period.idSekolah, period.tahunAjaran, period.semester],
    // While a year is being typed there is nothing to count.
    enabled: Boolean(period.idSekolah) && YEAR.test(period.tahunAjaran.trim()),
    // What is about to be deleted must be counted now.
    staleTime: 0,
    networkMode: 'always',
    retry: false,
    placeholderData: keepPreviousData,
    queryFn: async ({ signal }) => {
      const { data, error } = await callFunction<{ counts: Counts }>(
        'semester-archiver',
        { action: 'preview_bundle', ...period },
        { signal },
      );
      if (error || !data) throw new Error(error ?? 'Gagal memuat pratinjau semester');
      return data.counts;
    },
  });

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
  const [semester, setSemester] = useState<'Ganjil' | 'Genap'>(
    defaultSemester === 'Genap' ? 'Genap' : 'Ganjil',
  );
  const [typedKkm, setTypedKkm] = useState<number | null>(defaultKkm || 75);
  const [purges, setPurges] = useState(false);
  const [phrase, setPhrase] = useState('');
  const [savedPeriod, setSavedPeriod] = useState('');

  const kkm = Math.min(100, Math.max(1, typedKkm || 75));
  const period: SchoolPeriod = { idSekolah, tahunAjaran, semester };
  const periodKey = backupName(period);
  // A backup counts for its own period alone, also when the choice changes while it is still on its way.
  const hasBackup = savedPeriod === periodKey;

  const preview = useQuery(periodPreview(period));
  const isCounted = preview.isSuccess && !preview.isPlaceholderData && !preview.isFetching;
  const counts = preview.data;
  const { data: unprinted = [] } = useQuery({
    ...unprintedClasses(idSekolah, { tahun_ajaran: tahunAjaran, semester }),
    enabled: isCounted,
  });
  const isEmpty = isCounted && !(counts!.activeStudents > 0);

  const downloadRawBackup = useMutation({
    networkMode: 'always',
    mutationFn: async (asked: SchoolPeriod) => {
      // The phone shell can't keep a file of this size, and nothing may be deleted without one.
      if (isNative()) throw new Error('Buka aplikasi di browser komputer untuk mengunduh backup ini.');
      await hybridDownloadBlob(await joinPages(readBackup(asked)), backupName(asked));
    },
    onSuccess: (_, asked) => {
      setSavedPeriod(backupName(asked));
      dialogService.toast('File backup lokal berhasil diunduh');
    },
    onError: error =>
      dialogService.fire('Gagal Unduh Backup', messageOf(error) || 'Terjadi kesalahan', 'error'),
  });

  const runSemesterBundle = useMutation({
    networkMode: 'always',
    mutationFn: async () => {
      if (!isCounted || isEmpty)
        throw new Error(
          'Tidak ada siswa aktif yang terdeteksi. Proses dibatalkan otomatis demi keamanan data.',
        );
      if (purges && !hasBackup)
        throw new Error('Unduh file Backup Lokal terlebih dahulu sebelum menghapus data harian');
      if (purges && !isConfirmed)
        throw new Error('Ketik TUTUP SEMESTER dengan benar untuk konfirmasi penghapusan log harian');
      const { data, error } = await callFunction<{ result: Outcome }>('semester-archiver', {
        action: 'execute_bundle',
        ...period,
        kkmDefault: kkm,
        kurikulum,
        purgeDaily: purges,
        petugas: namaPetugas,
      });
      if (error || !data) throw new Error(error ?? 'Proses bundling gagal');
      return data.result;
    },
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
  const isReady = isCounted && !isEmpty && (!purges || (hasBackup && isConfirmed));

  const figure = (key: keyof Counts, label: string) => ({
    key,
    label,
    value: <span className={isCounted ? undefined : 'opacity-45'}>{counts ? whole(counts[key]) : '–'}</span>,
  });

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
            onClick={() => runSemesterBundle.mutate()}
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
            value={tahunAjaran}
            onChange={setTahunAjaran}
          />
          <Select label="Semester" options={['Ganjil', 'Genap']} value={semester} onChange={setSemester} />
          <NumberField
            label="Batas KKM Estafet"
            min={1}
            max={100}
            value={typedKkm}
            onChange={setTypedKkm}
            onBlur={() => setTypedKkm(kkm)}
            className="max-sm:col-span-2"
          />
        </div>

        <section>
          <header className="mb-2 flex items-center justify-between gap-3">
            <h3 className="text-base">Ringkasan Data Semester Ini</h3>
            <Button size="sm" icon={RotateCw} busy={preview.isFetching} onClick={() => preview.refetch()}>
              Segarkan
            </Button>
          </header>
          {preview.isError ? (
            <Notice
              tone="trouble"
              action={
                <Button size="sm" busy={preview.isFetching} onClick={() => preview.refetch()}>
                  Coba Lagi
                </Button>
              }
            >
              Gagal memuat ringkasan: {preview.error.message || 'Periksa koneksi / izin akses'}
            </Notice>
          ) : (
            <Figures
              label="Ringkasan Data Semester Ini"
              loading={!counts && preview.isFetching}
              figures={[
                figure('activeStudents', 'Siswa Aktif'),
                figure('nilaiRows', 'Baris Nilai'),
                figure('absensiRows', 'Baris Absensi'),
                figure('totalDailyRows', 'Total Log Harian'),
              ]}
            />
          )}
          <p role="status" className="sr-only">
            {preview.isFetching && 'Menghitung baris database semester...'}
          </p>
          {isEmpty && (
            <Notice tone="attention" className="mt-3">
              Terdeteksi <b>0 siswa aktif</b>. Tombol eksekusi & pembersihan log dikunci otomatis agar tidak
              terjadi kehilangan data.
            </Notice>
          )}
          {!isEmpty && unprinted.length > 0 && (
            <Notice
              tone="attention"
              className="mt-3"
              title={`Rapor akhir ${unprinted.length} kelas belum dicetak lengkap`}
            >
              {unprinted.join(', ')}. Setelah log harian dihapus, rapornya tidak bisa dicetak lagi.
            </Notice>
          )}
          <p className="mt-3 flex gap-2.5 text-muted text-sm">
            <ShieldCheck className="mt-0.5 size-4.5 shrink-0 text-good" />
            <span>
              Data <b className="text-ink">Keuangan, BKU, Tunggakan SPP, Tabungan, dan Buku Induk</b> dijamin{' '}
              <b className="text-ink">TIDAK ikut dihapus</b>. Mapel di bawah KKM ({kkm}) otomatis
              di-estafetkan ke <b className="text-ink">Ruang Wali Kelas</b> berikutnya.
            </span>
          </p>
        </section>

        <Checkbox
          label={<span className="font-medium">Sekalian Hapus Log Harian Mentah (Hemat Database 90%+)</span>}
          hint="Biarkan tidak dicentang jika hanya ingin memperbarui bundel Arsip Rapor & Estafet Wali Kelas. Centang hanya saat semester resmi berakhir."
          checked={purges}
          onChange={next => {
            setPurges(next);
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
