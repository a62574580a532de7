/*
 * Shows the row counts of the semester about to be closed, with a button to count again, and the
 * warnings that belong to them. It fetches nothing on its own account: the query, the judgements
 * about it and the list of unprinted classes come from the caller. A failed count replaces the
 * figures with a retry. The zero-student warning takes the place of the one about unprinted cards,
 * so the two don't appear together.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { RotateCw, ShieldCheck } from 'lucide-react';
import { messageOf } from '@/core/lib/text';
import { UnprintedNotice } from '@/core/widgets/UnprintedNotice';
import { Button } from '@/ui/Button';
import { Figures } from '@/ui/Figures';
import { Notice } from '@/ui/Notice';
import type { Counts } from './periodPreview';

interface PeriodSummaryProps {
  /**
   * The whole query is passed, not just its data, because its error, its fetching state and its
   * refetch are used here too.
   */
  preview: UseQueryResult<Counts>;
  /** The figures are those of the chosen semester, and of now. */
  isCounted: boolean;
  /**
   * Expected to be true only after a finished count; figures still on their way are no proof of
   * zero students.
   */
  isEmpty: boolean;
  /** Classes whose final report cards aren't all printed. */
  /** Null when they could not be read. */
  unprinted: readonly string[] | null;
  /**
   * Only quoted in the closing text; no figure here is computed from it.
   */
  kkm: number;
}

/** What the semester holds, and what speaks against closing it. */
export function PeriodSummary({ preview, isCounted, isEmpty, unprinted, kkm }: PeriodSummaryProps) {
  // May still hold the figures of the semester chosen before, while the new ones are being
  // counted.
  const counts = preview.data;
  // Figures that aren't current stay visible but faded, so the layout doesn't jump. A count of
  // 12345 reads "12.345"; with no counts at all a dash stands in, which can't be mistaken for
  // zero.
  const figure = (key: keyof Counts, label: string) => ({
    key,
    label,
    value: (
      <span className={isCounted ? undefined : 'opacity-45'}>
        {counts ? counts[key].toLocaleString('id-ID') : '–'}
      </span>
    ),
  });

  return (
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
          Gagal memuat ringkasan: {messageOf(preview.error) || 'Periksa koneksi / izin akses'}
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
      {!isEmpty && <UnprintedNotice classes={unprinted} className="mt-3" />}
      <p className="mt-3 flex gap-2.5 text-muted text-sm">
        <ShieldCheck className="mt-0.5 size-4.5 shrink-0 text-good" />
        <span>
          Data <b className="text-ink">Keuangan, BKU, Tunggakan SPP, Tabungan, dan Buku Induk</b> dijamin{' '}
          <b className="text-ink">TIDAK ikut dihapus</b>. Mapel di bawah KKM ({kkm}) otomatis di-estafetkan ke{' '}
          <b className="text-ink">Ruang Wali Kelas</b> berikutnya.
        </span>
      </p>
    </section>
  );
}
