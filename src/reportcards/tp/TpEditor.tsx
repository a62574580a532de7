/*
 * Edits the two objectives of a subject at one place and shows, while typing, which description
 * each sample grade would get. The text lives in local state that starts from the pair in force;
 * the bank changes only through onSave. The preview feeds the typed text to buildDeskripsiMerdeka
 * by way of a changed copy of the bank, so nothing needs to be stored to see it.
 */
import { RotateCcw, Save } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { TextArea } from '@/ui/TextArea';
import { useUnsaved } from '@/ui/unsaved';
import { buildDeskripsiMerdeka, type CustomTpConfig } from '../rules/deskripsiRapor';
import { type Fase, faseOfTingkat, type Jenjang } from '../shared/jenjangRaporUtils';
import type { TpEntry } from './tpBank';
import { currentPair, scopeLabel, semesterLabel, type TpPlace, tpKey } from './tpScope';

/**
 * The words are fixed captions for the preview; the descriptions depend on the numbers alone.
 */
const SAMPLES = [
  [92, 'Sangat Baik'],
  [84, 'Baik'],
  [74, 'Cukup'],
  [62, 'Perlu Bimbingan'],
] as const;

/** A grade within each phase, for descriptions that ask for one. */
const GRADE_IN: Record<Fase, number> = { Fondasi: 0, A: 2, B: 4, C: 6, D: 8, E: 10, F: 11 };
/**
 * Read with the phase of the grade in use, so that the level fits the grade: phase D stands for
 * grade 8 and gives "SMP".
 */
const LEVEL_OF: Record<Fase, Jenjang> = {
  Fondasi: 'TK',
  A: 'SD',
  B: 'SD',
  C: 'SD',
  D: 'SMP',
  E: 'SMA',
  F: 'SMA',
};

interface TpEditorProps {
  mapel: string;
  place: TpPlace;
  bank: CustomTpConfig;
  isSaving: boolean;
  onEdited: (isEdited: boolean) => void;
  /**
   * A null entry asks for the return to the default pair.
   */
  onSave: (entry: TpEntry | null, title: string) => void;
}

/** The two objectives of one subject, and what report cards make of them. */
export function TpEditor({ mapel, place, bank, isSaving, onEdited, onSave }: TpEditorProps) {
  const { pair, source, isOwn } = currentPair(bank, place, mapel);
  // Later changes of the pair do not reach this state. The parent has to mount the editor anew, by
  // its key, when the subject, the place or the stored entry changes.
  const [tp1, setTp1] = useState(pair.tp1);
  const [tp2, setTp2] = useState(pair.tp2);
  // Used for the comparison, the preview and the save alike, so spaces at either end neither count
  // as an edit nor get stored.
  const typed = { tp1: tp1.trim(), tp2: tp2.trim() };
  const isChanged = typed.tp1 !== pair.tp1.trim() || typed.tp2 !== pair.tp2.trim();
  // Once Simpan was pressed, the bank has it, also when the line fails: the next subject can follow at once.
  useUnsaved(isChanged && !isSaving, onEdited);

  const tingkat = place.mode === 'tingkat' ? place.tingkat : GRADE_IN[place.fase];
  // One filled field is enough for the typed pair to replace the entry in the copy. With both
  // empty the bank is used as it is, so the preview shows what holds now rather than a description
  // without objectives.
  const customTpConfig = typed.tp1 || typed.tp2 ? { ...bank, [tpKey(place, mapel)]: typed } : bank;
  const describe = (nilai: number) =>
    buildDeskripsiMerdeka({
      nilai,
      mapel,
      tingkat,
      jenjang: LEVEL_OF[faseOfTingkat(tingkat)],
      semester: place.semester,
      customTpConfig,
      tpMode: place.mode,
    }).fullText;

  // Both objectives are required. If one is blank after trimming, a warning appears, onSave is not
  // called and the typed text stays.
  function save() {
    if (typed.tp1 && typed.tp2) return onSave(typed, 'TP Kurmer Disimpan');
    void dialogService.fire({
      icon: 'warning',
      title: 'TP Belum Lengkap',
      text: 'Mohon isi kedua Tujuan Pembelajaran (Kompetensi Utama & Kompetensi Penguatan).',
    });
  }

  return (
    <div className="space-y-4">
      <div className="flex flex-wrap items-start justify-between gap-2">
        <div>
          <h3 className="font-semibold max-lg:hidden">{mapel}</h3>
          <p className="text-muted text-sm">
            {scopeLabel(place)} • Semester {semesterLabel(place)}
          </p>
        </div>
        <Badge tone={isOwn ? 'accent' : 'neutral'}>{source}</Badge>
      </div>
      <TextArea
        label="TP 1 — Kompetensi Utama / Tertinggi (Kalimat Penguasaan)"
        rows={2}
        placeholder="Contoh: menganalisis sistem persamaan linear dan menerapkannya dalam pemecahan masalah"
        value={tp1}
        onChange={setTp1}
      />
      <TextArea
        label="TP 2 — Kompetensi Penguatan / Bimbingan (Kalimat Tindak Lanjut)"
        rows={2}
        placeholder="Contoh: mengolah dan menafsirkan data statistika serta peluang secara kritis"
        value={tp2}
        onChange={setTp2}
      />
      <div className="flex flex-wrap justify-end gap-2">
        <Button
          variant="ghost"
          icon={RotateCcw}
          disabled={!isOwn || isSaving}
          onClick={() => onSave(null, 'Kembali ke Default Kurmer')}
        >
          Reset Default Kurmer
        </Button>
        <Button variant={isChanged ? 'primary' : 'quiet'} icon={Save} busy={isSaving} onClick={save}>
          {isSaving ? 'Menyimpan...' : 'Simpan TP Mapel Ini'}
        </Button>
      </div>
      <section className="rounded-card bg-sunken p-4">
        <h4 className="mb-2 font-semibold text-sm">
          Pratinjau Otomatis di Rapor (Berdasarkan Rentang Nilai)
        </h4>
        <dl className="space-y-2.5 text-sm">
          {SAMPLES.map(([nilai, word]) => (
            <div key={nilai}>
              <dt className="font-medium text-muted text-xs">
                Nilai {nilai} ({word})
              </dt>
              <dd>{describe(nilai)}</dd>
            </div>
          ))}
        </dl>
      </section>
    </div>
  );
}
