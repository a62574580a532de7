import { ArrowLeft, ArrowUp, GraduationCap, Split } from 'lucide-react';
import { type Key, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { isEnrolled } from '@/core/lib/students';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { Combobox } from '@/ui/Combobox';
import type { Icon } from '@/ui/icon';
import { Panel } from '@/ui/Panel';
import { TextField } from '@/ui/TextField';
import { toggled } from '@/ui/ticks';
import { askAndDo } from '../askAndDo';
import { sexLetter } from '../student';
import { useOpening } from '../useOpening';
import { graduateFinalYear, moveStudents, promoteClass } from './mutations';
import { canPromote, choosesMajor, type IndexedBook } from './studentList';

interface PromotionPanelProps {
  idSekolah: string;
  open: boolean;
  book: IndexedBook;
  onClose: () => void;
  onMoved: (kelas: string) => void;
}

type Mode = 'linear' | 'penjurusan';

const TITLES: Record<Mode, string> = { linear: 'Kenaikan Linier', penjurusan: 'Penjurusan Minat' };

/** The new school year: the last classes graduate, the others go up, whole or by chosen major. */
export function PromotionPanel({ idSekolah, open, book, onClose, onMoved }: PromotionPanelProps) {
  const [mode, setMode] = useState<Mode | null>(null);
  const [from, setFrom] = useState<string | null>(null);
  const [to, setTo] = useState('');
  const [chosen, setChosen] = useState<ReadonlySet<Key>>(new Set());
  const [isBusy, setBusy] = useState(false);
  useOpening(open, () => {
    setMode(null);
    setFrom(null);
    setTo('');
    setChosen(new Set());
  });

  const candidates = book.students.flatMap(({ student }) =>
    from && student.kelas === from && isEnrolled(student.status) ? [student] : [],
  );
  const refuse = (text: string) => void dialogService.fire('Perhatian', text, 'warning');

  async function run(...question: Parameters<typeof askAndDo>) {
    setBusy(true);
    const isDone = await askAndDo(...question);
    setBusy(false);
    if (isDone) onClose();
    return isDone;
  }

  const graduate = () =>
    run(
      {
        title: 'Luluskan Kelas XII?',
        text: 'Status semua siswa yang berada di kelas dengan nama mengandung "XII" akan diubah menjadi "Lulus/Alumni".',
        confirmButtonText: 'Ya, Luluskan',
        danger: true,
      },
      () => graduateFinalYear(idSekolah),
      { title: 'Berhasil', text: 'Siswa Kelas XII telah diluluskan.' },
    );

  async function promote() {
    if (!from || !to) return refuse('Pilih kelas asal dan kelas tujuan terlebih dahulu.');
    const isDone = await run(
      {
        title: 'Kenaikan Kelas Massal',
        text: `Anda akan memindahkan semua siswa aktif dari Kelas ${from} ke Kelas ${to}. Lanjutkan?`,
        confirmButtonText: 'Ya, Lanjutkan',
      },
      () => promoteClass(idSekolah, from, to),
      { title: 'Selesai', text: `Seluruh siswa Kelas ${from} berhasil dipindah ke ${to}.` },
    );
    if (isDone) onMoved(to);
  }

  async function move() {
    const ids = candidates.flatMap(({ id }) => (chosen.has(id) ? [id] : []));
    if (!to) return refuse('Masukkan kelas tujuan/jurusan baru.');
    if (ids.length === 0) return refuse('Pilih minimal satu siswa untuk dipindahkan.');
    const isDone = await run(
      {
        title: 'Pindahkan Siswa?',
        text: `Anda akan memindahkan ${ids.length} siswa ke kelas ${to}. Lanjutkan?`,
        confirmButtonText: 'Ya, Pindahkan',
      },
      () => moveStudents(idSekolah, ids, to),
      { title: 'Berhasil', text: `${ids.length} siswa berhasil dipindah ke ${to}.` },
    );
    if (isDone) onMoved(to);
  }

  const isWhole = mode === 'linear';
  const footer = mode && (
    <>
      <Button icon={ArrowLeft} onClick={() => setMode(null)}>
        Kembali
      </Button>
      <Button
        variant="primary"
        busy={isBusy}
        disabled={!isWhole && (chosen.size === 0 || !to)}
        onClick={isWhole ? promote : move}
      >
        {isBusy
          ? 'Memproses...'
          : isWhole
            ? 'Terapkan Pemindahan'
            : `Terapkan Penjurusan (${chosen.size} Siswa)`}
      </Button>
    </>
  );

  return (
    <Panel
      open={open}
      onClose={onClose}
      title={mode ? TITLES[mode] : 'Manajemen Kenaikan Kelas'}
      footer={footer}
    >
      {!mode && (
        <div className="space-y-3">
          <Choice
            icon={ArrowUp}
            title="Kenaikan Linier (XI ke XII)"
            text="Naik kelas rombongan utuh. Kecualikan siswa yang tinggal kelas."
            onClick={() => setMode('linear')}
          />
          <Choice
            icon={Split}
            title="Penjurusan Minat (X ke XI)"
            text="Pilih siswa spesifik dari kelas X untuk dimasukkan ke rombel jurusan baru."
            onClick={() => setMode('penjurusan')}
          />
          <div className="border-line border-t pt-3">
            <Choice
              danger
              icon={GraduationCap}
              title="Kelulusan Kelas XII"
              text="Ubah status siswa kelas akhir menjadi Lulus/Alumni."
              onClick={graduate}
            />
          </div>
        </div>
      )}
      {mode && (
        <div className="grid gap-4 sm:grid-cols-2">
          <Combobox
            label={isWhole ? 'Pilih Kelas Asal' : 'Pilih Kelas Asal (Sumber)'}
            placeholder="-- Pilih Kelas --"
            options={book.classes.filter(isWhole ? canPromote : choosesMajor)}
            value={from}
            onChange={kelas => {
              setFrom(kelas);
              setChosen(new Set());
            }}
          />
          <TextField
            label={isWhole ? 'Ubah Menjadi (Kelas Tujuan)' : 'Rombel Jurusan Baru'}
            placeholder={isWhole ? 'Contoh: XI-1' : 'Contoh: XI-IPA-1'}
            value={to}
            onChange={setTo}
            className="[&_input:not(:placeholder-shown)]:uppercase"
          />
          {!isWhole && from && (
            <fieldset className="sm:col-span-2">
              <div className="flex items-center justify-between gap-3 pb-1">
                <legend className="font-medium text-sm">
                  Pilih Siswa ({chosen.size}/{candidates.length})
                </legend>
                <Button
                  size="sm"
                  onClick={() =>
                    setChosen(
                      new Set(chosen.size === candidates.length ? [] : candidates.map(({ id }) => id)),
                    )
                  }
                >
                  {chosen.size === candidates.length ? 'Deselect All' : 'Select All'}
                </Button>
              </div>
              <div className="divide-y divide-line rounded-control border border-line">
                {candidates.length === 0 && (
                  <p className="px-3 py-4 text-muted text-sm">Tidak ada siswa di kelas ini.</p>
                )}
                {candidates.map(({ id, nama, nis, jk }) => (
                  <Checkbox
                    key={id}
                    className="px-3"
                    checked={chosen.has(id)}
                    onChange={() => setChosen(toggled(chosen, id))}
                    label={nama.toUpperCase()}
                    hint={`${nis} • ${sexLetter(jk)}`}
                  />
                ))}
              </div>
            </fieldset>
          )}
        </div>
      )}
    </Panel>
  );
}

interface ChoiceProps {
  icon: Icon;
  title: string;
  text: string;
  danger?: boolean;
  onClick: () => void;
}

const Choice = ({ icon: ChoiceIcon, title, text, danger, onClick }: ChoiceProps) => (
  <button
    type="button"
    onClick={onClick}
    className="flex w-full items-center gap-3.5 rounded-card border border-line p-4 text-left transition-colors hover:border-edge hover:bg-sunken"
  >
    <ChoiceIcon className={`size-6 shrink-0 ${danger ? 'text-trouble' : 'text-accent'}`} />
    <span>
      <span className={`block font-semibold text-sm ${danger ? 'text-trouble' : ''}`}>{title}</span>
      <span className="block text-muted text-sm">{text}</span>
    </span>
  </button>
);
