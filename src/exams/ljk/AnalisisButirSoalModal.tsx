/*
 * Shows how a class did on an exam, question by question, in a panel. The results pass through
 * `analyzeLjkItems` for the rows per question and through `summarize` for the class figures and
 * the students below `kkm`. `Analysis` holds the chosen category, narrows the rows to it and hands
 * each to `Question`, which only draws. Nothing is changed or stored here; closing is left to the
 * caller.
 */
import { useMemo, useState } from 'react';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { Figures } from '@/ui/Figures';
import { Notice } from '@/ui/Notice';
import { showNumber } from '@/ui/numbers';
import { Panel } from '@/ui/Panel';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { getOptionLetters } from '../engine/layout';
import type { AnswerSheetExam, AnswerSheetResult } from './exam';
import { analyzeLjkItems, type ItemAnalysisRow, type ItemCategory, summarize } from './itemAnalysis';

interface AnalisisButirSoalModalProps {
  isOpen: boolean;
  onClose: () => void;
  ujian: AnswerSheetExam;
  hasilList: readonly AnswerSheetResult[];
  kkm: number;
}

type Filter = 'Semua' | ItemCategory;
/**
 * The order here is the order of the buttons.
 */
const FILTERS: Filter[] = ['Semua', 'Sulit', 'Sedang', 'Mudah'];

/** What a class has understood, and what has to be explained again. */
export function AnalisisButirSoalModal(props: AnalisisButirSoalModalProps) {
  const { isOpen, onClose, ujian, hasilList } = props;
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      size="lg"
      title="Analisis Butir Soal & Daya Serap"
      note={`${ujian.judul} • ${ujian.kelas} • ${hasilList.length} Siswa Terpindai`}
      footer={
        <>
          <p className="mr-auto self-center text-muted text-sm max-sm:basis-full">
            Soal Sulit (&lt;45%) disarankan dibahas ulang di kelas.
          </p>
          <Button onClick={onClose}>Tutup</Button>
        </>
      }
    >
      {isOpen && <Analysis {...props} />}
    </Panel>
  );
}

/**
 * Mounted only while the panel is open, so a closed panel costs no analysis and the filter is back
 * at "Semua" after reopening.
 */
function Analysis({ ujian, hasilList, kkm }: AnalisisButirSoalModalProps) {
  const [filter, setFilter] = useState<Filter>('Semua');
  // Switching the filter renders again but reuses these rows. That works as long as the caller
  // passes the same `ujian` and `hasilList` objects; a list built anew on each render would be
  // analysed each time.
  const rows = useMemo(() => analyzeLjkItems(ujian, hasilList), [ujian, hasilList]);
  // Worked out on each render, so a changed `kkm` shows at once in the figures and in the list of
  // students below it.
  const { average, highest, lowest, passed, below } = summarize(hasilList, kkm);
  // Serves both the visible list and the counts on the buttons. A row has one category, so the
  // three counts add up to the first: 3 hard, 5 medium and 2 easy questions give "Semua (10)".
  const inFilter = (name: Filter) => rows.filter(({ kategori }) => name === 'Semua' || kategori === name);
  const shown = inFilter(filter);
  // Follows the exam's number of options, so the distribution names no letter that the exam
  // doesn't offer.
  const letters = getOptionLetters(ujian.opsi_jawaban);
  // Without results a sentence takes the place of the filter, which then stays at "Semua".
  // Students below `kkm` are keyed by `nis`, so that has to be unique within the list.
  return (
    <div className="space-y-5">
      <Figures
        label="Ringkasan hasil"
        figures={[
          { key: 'rata', label: 'Rata-Rata Kelas', value: showNumber(average) },
          { key: 'tuntas', label: `Tuntas KKM (${kkm})`, value: `${passed}/${hasilList.length}` },
          { key: 'tinggi', label: 'Nilai Tertinggi', value: showNumber(highest) },
          { key: 'rendah', label: 'Nilai Terendah', value: showNumber(lowest) },
        ]}
      />
      {below.length > 0 && (
        <Notice tone="trouble" title={`Perlu Perhatian / Remedial (< KKM ${kkm})`}>
          <ul className="mt-1.5 flex flex-wrap gap-x-4 gap-y-1">
            {below.map(({ nis, nama_siswa, skor_akhir }) => (
              <li key={nis}>
                {nama_siswa} <span className="tabular-nums">({showNumber(skor_akhir)})</span>
              </li>
            ))}
          </ul>
        </Notice>
      )}
      <section>
        <h3 className="text-base">Peta Daya Serap per Soal</h3>
        {hasilList.length === 0 ? (
          <p className="mt-1 text-muted text-sm">Belum ada LJK siswa yang dipindai.</p>
        ) : (
          <SegmentedControl<Filter>
            label="Kategori soal"
            className="mt-2"
            options={FILTERS.map(name => ({ value: name, label: `${name} (${inFilter(name).length})` }))}
            value={filter}
            onChange={setFilter}
          />
        )}
        {shown.length === 0 && (
          <p className="py-6 text-center text-muted text-sm">Tidak ada soal pada kategori {filter}.</p>
        )}
        <ol className="mt-2 grid gap-x-8 sm:grid-cols-2">
          {shown.map(row => (
            <Question key={row.nomor} row={row} letters={letters} />
          ))}
        </ol>
      </section>
    </div>
  );
}

/** Hard questions speak loudest; fifty equal colours would say nothing. */
const LOOK: Record<ItemCategory, { bar: string; tone: 'trouble' | 'attention' | 'good' }> = {
  Sulit: { bar: 'h-2 bg-trouble', tone: 'trouble' },
  Sedang: { bar: 'h-1.5 bg-chart-3', tone: 'attention' },
  Mudah: { bar: 'h-1 bg-good', tone: 'good' },
};

/**
 * Draws one question: its key, its category with the share of correct answers, a bar and how the
 * answers were spread.
 */
function Question({
  row,
  letters,
}: {
  row: ItemAnalysisRow;
  letters: readonly ('A' | 'B' | 'C' | 'D' | 'E')[];
}) {
  const { nomor, kunci, dayaSerapPersen, kategori, distribusi } = row;
  // Thickness and colour of the bar come from the category, its length from the percentage.
  const { bar, tone } = LOOK[kategori];
  // A share of 40 fills 40% of the track, so the value has to stay between 0 and 100. The bar of a
  // hard question is as high as the track, that of an easy one half as high. Letters are listed
  // even at zero, which shows options nobody chose, while blank and double answers appear only
  // when there are some. The letter of the key stands out in the list.
  return (
    <li className="border-line border-b py-2.5">
      <div className="flex items-center gap-2 text-sm">
        <b className="w-7 font-semibold tabular-nums">{nomor}.</b>
        <span className="text-muted">Kunci {kunci}</span>
        <Badge tone={tone} className={cx('ml-auto', kategori === 'Mudah' && 'bg-transparent')}>
          {kategori} ({dayaSerapPersen}% Benar)
        </Badge>
      </div>
      <div className="my-1.5 flex h-2 items-center rounded-full bg-ink/6">
        <span className={cx('rounded-full', bar)} style={{ width: `${dayaSerapPersen}%` }} />
      </div>
      <p className="flex flex-wrap gap-x-3 text-muted text-xs tabular-nums">
        {letters.map(letter => (
          <span key={letter} className={cx(letter === kunci && 'font-semibold text-good')}>
            {letter}:{distribusi[letter]}
          </span>
        ))}
        {distribusi.KOSONG > 0 && <span>Ksg:{distribusi.KOSONG}</span>}
        {distribusi.GANDA > 0 && <span>Gnd:{distribusi.GANDA}</span>}
      </p>
    </li>
  );
}
