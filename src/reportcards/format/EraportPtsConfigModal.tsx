/*
 * Lets a school edit the settings of its mid-term and final report cards, with a preview beside
 * the form. The modal works on a draft of its own: each choice goes through change, which updates
 * the draft and may turn the preview to the card concerned. Nothing leaves the draft until the
 * panel's save runs savePtsConfig. That stores the changes for the school, then writes a copy to
 * the device, then tells the caller through onSave, in this order, so that the copy and the caller
 * get the config as it was stored.
 */
import { Save } from 'lucide-react';
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { type BobotConfig, describeBobot } from '@/grades/shared/bobotUtils';
import { Button } from '@/ui/Button';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { CountField } from '@/ui/CountField';
import { FormSection } from '@/ui/FormSection';
import { TextField } from '@/ui/TextField';
import { writeDeviceCopy } from '../deviceCopies';
import type { Kurikulum } from '../reportSettings';
import {
  DEFAULT_PREDIKAT_LEVELS,
  ERAPORT_PTS_STORAGE_KEY,
  normalizePtsConfig,
  type PredikatLevel,
  type PtsConfig,
} from '../rules/ptsConfig';
import type { Scope } from '../rules/readiness';
import { storeChanges } from '../settingWrites';
import { FormatPreview } from './FormatPreview';

/**
 * Puts the table's column heads on a line of their own below the description of a choice, joined
 * as "No | Mapel | Capaian".
 */
const withColumns = (text: string, ...columns: string[]) => (
  <>
    {text}
    <span className="mt-1.5 block font-medium text-ink text-xs">{columns.join(' | ')}</span>
  </>
);

/**
 * Both cards have the same four columns in their short format, so both lists of choices share
 * this. FormatPreview spells out the same heads for itself, so a renamed column has to be changed
 * there too.
 */
const SHORT = ['No', 'Mata Pelajaran', 'Nilai Akhir', 'Keterangan'];

/**
 * The values go into config.format as they are, and FormatPreview compares that with 'ringkas'.
 * The const assertion keeps them literal types, so that a chosen value fits PtsConfig.
 */
const FORMATS = [
  {
    value: 'standar',
    label: 'Standar (Lengkap)',
    text: withColumns(
      'Menampilkan rincian Formatif/UH, Sumatif/PTS, Nilai Akhir, dan narasi Capaian Pembelajaran.',
      ...['No', 'Mapel', 'Formatif', 'Sumatif', 'Nilai PTS', 'Capaian'],
    ),
  },
  {
    value: 'ringkas',
    label: 'Ringkas (Predikat)',
    text: withColumns(
      'Tabel 4 kolom bersih dan padat dengan keterangan predikat singkat (Sangat Baik, Baik, Cukup, dll.).',
      ...SHORT,
    ),
  },
] as const;

/**
 * Same values as for the mid-term card but kept in formatSemester, so a school can have one card
 * short and the other complete.
 */
const FINAL_FORMATS = [
  {
    value: 'standar',
    label: 'Standar (Lengkap)',
    text: withColumns(
      'Format resmi dengan Nilai Akhir dan deskripsi Capaian Kompetensi (Kurmer) atau Pengetahuan & Keterampilan (K13).',
      ...['No', 'Mapel', 'Nilai Akhir', 'Capaian Kompetensi'],
    ),
  },
  {
    value: 'ringkas',
    label: 'Ringkas (Predikat)',
    text: withColumns(
      'Tabel 4 kolom padat dengan nilai akhir bobot semester & keterangan predikat singkat (biasanya cukup 1 lembar A4).',
      ...SHORT,
    ),
  },
] as const;

/**
 * One order serves both cards, which is why picking it leaves the preview on the tab that is open.
 */
const ORDERS = [
  {
    value: 'disiplin_ilmu',
    label: 'Rumpun Disiplin Ilmu',
    text: 'Agama & Keagamaan → Umum (PPKn, PJOK, Seni) → Bahasa → Matematika & TIK → IPA/IPS/IPAS.',
  },
  {
    value: 'alfabetis',
    label: 'Urutan Alfabetis (A–Z)',
    text: 'Mengurutkan seluruh mata pelajaran berdasarkan abjad A sampai Z.',
  },
] as const;

interface EraportPtsConfigModalProps {
  isOpen: boolean;
  onClose: () => void;
  idSekolah: string;
  initialConfig: PtsConfig;
  /** For texts and the preview. */
  bobotConfig: BobotConfig | null;
  /**
   * Used only for the weight text and the preview; it is not saved with the config. Without it
   * both speak of 'MERDEKA'.
   */
  activeKurikulum?: Kurikulum;
  /** What the school was seen to have. */
  stored: PtsConfig | undefined;
  /** After every attempt to save: also what only this device has holds here. */
  onSave: (config: PtsConfig, isStored: boolean) => void;
}

/** How the school's report cards look, and which numbers they show. */
export function EraportPtsConfigModal({
  isOpen,
  onClose,
  idSekolah,
  initialConfig,
  bobotConfig,
  activeKurikulum = 'MERDEKA',
  stored: inSchool,
  onSave,
}: EraportPtsConfigModalProps) {
  // Taken from the props on mounting only. A later initialConfig doesn't overwrite what the user
  // is editing, and doesn't show up in a modal that stays mounted either.
  const [config, setConfig] = useState(() => normalizePtsConfig(initialConfig));
  const [tab, setTab] = useState<Scope>('PTS');
  // Holds on to what the school had when the modal was mounted, even if the prop changes
  // meanwhile. storeChanges gets it as the state that the edits started from.
  const [seen] = useState(inSchool);
  /** What was changed shows in the preview. */
  const change = (changes: Partial<PtsConfig>, shownOn = tab) => {
    // Merges at the top level only: a change to predikat has to bring the whole list. Without a
    // second argument the tab stays as it is; the two format choices and the source of the
    // mid-term grade name the card they affect.
    setConfig({ ...config, ...changes });
    setTab(shownOn);
  };
  // Bands are addressed by position, as neither label nor minimum has to be unique during editing.
  // Mapping makes a new list and a new band, which also keeps DEFAULT_PREDIKAT_LEVELS unchanged
  // when the draft was reset to it. Changing the second band's minimum to 80 calls this with at =
  // 1 and leaves the others as they were.
  const changeLevel = (at: number, changes: Partial<PredikatLevel>) =>
    change({
      predikat: config.predikat.map((level, index) => (index === at ? { ...level, ...changes } : level)),
    });

  async function savePtsConfig() {
    const stored = normalizePtsConfig(config);
    // If this throws, neither the device copy nor the caller gets the new config. A null means
    // that the school's store doesn't have it; the draft is then used in its place on the next
    // line.
    const saved = await storeChanges(idSekolah, 'rapor_pts', seen, stored);
    const next = normalizePtsConfig(saved ?? stored);
    writeDeviceCopy(ERAPORT_PTS_STORAGE_KEY, idSekolah, next);
    // Called in both cases, with the flag telling the caller whether the school has the config or
    // only this device.
    onSave(next, saved !== null);
    // Where only this device has it, that was told already.
    if (!saved) return void onClose();
    // Reached only when the school has the new config, as the text speaks of all its classes. The
    // panel gets it as the result of its onSave.
    return {
      title: 'Format Rapor PTS Disimpan',
      text: 'Pengaturan format, sumber nilai, dan urutan mapel otomatis berlaku untuk seluruh kelas di sekolah ini.',
      timer: 2000,
    };
  }

  // The preview is given the unsaved draft, so every edit shows at once. Its tab is state of this
  // modal, since both the choices on the left and the switch in the preview set it.
  return (
    <FormPanel
      open={isOpen}
      onClose={onClose}
      size="xl"
      title="Pengaturan Format Rapor PTS & PAS"
      note="Fleksibel per sekolah — tersinkron ke semua wali kelas"
      onSave={savePtsConfig}
      action="Simpan Pengaturan"
      icon={Save}
    >
      <div className="grid gap-6 lg:grid-cols-[minmax(0,1fr)_28.75rem] lg:items-start">
        <div>
          <FormSection title="1. Format Tabel Rapor PTS" columns={1}>
            <ChoiceTiles
              label="Format tabel rapor PTS"
              options={FORMATS}
              value={config.format}
              onChange={format => change({ format }, 'PTS')}
            />
          </FormSection>
          <FormSection title="1b. Format Tabel Rapor Akhir (PAS / SAS)" columns={1}>
            <ChoiceTiles
              label="Format tabel rapor akhir"
              options={FINAL_FORMATS}
              value={config.formatSemester}
              onChange={formatSemester => change({ formatSemester }, 'SEMESTER')}
            />
          </FormSection>
          <FormSection title="2. Sumber Angka “Nilai Akhir” pada Rapor PTS" columns={1}>
            <ChoiceTiles
              label="Sumber nilai akhir rapor PTS"
              options={[
                {
                  value: 'bobot',
                  label: 'Sesuai Bobot Nilai PTS Sekolah',
                  text: `Mengikuti rumus bobot khusus Rapor PTS (${describeBobot(bobotConfig, activeKurikulum, 'PTS')}).`,
                },
                {
                  value: 'pts_murni',
                  label: 'Nilai PTS / STS Murni',
                  text: 'Mengambil murni nilai ujian PTS/STS. Jika mapel belum ada nilai PTS, otomatis fallback ke nilai bobot.',
                },
                {
                  value: 'rata_rata',
                  label: 'Rata-rata Semua Nilai',
                  text: 'Menghitung rata-rata sederhana dari seluruh nilai yang sudah masuk di semester berjalan.',
                },
              ]}
              value={config.sumberNilai}
              onChange={sumberNilai => change({ sumberNilai }, 'PTS')}
            />
          </FormSection>
          <FormSection title="3. Pengurutan Mata Pelajaran di Rapor" columns={1}>
            <ChoiceTiles
              label="Urutan mata pelajaran"
              options={ORDERS}
              value={config.urutanMapel}
              onChange={urutanMapel => change({ urutanMapel })}
            />
          </FormSection>
          <FormSection
            title="4. Aturan Predikat Keterangan (Format Ringkas)"
            note="Digunakan pada kolom “Keterangan” saat format Ringkas aktif."
            columns={1}
            actions={
              <Button
                size="sm"
                variant="ghost"
                className="shrink-0"
                onClick={() => change({ predikat: DEFAULT_PREDIKAT_LEVELS })}
              >
                Reset Standar
              </Button>
            }
          >
            <ul className="space-y-2">
              {config.predikat.map((level, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: bands keep their places while they are edited
                <li key={at} className="flex items-center gap-2">
                  <span className="shrink-0 text-muted text-sm">Nilai ≥</span>
                  <CountField
                    aria-label={`Nilai terendah predikat ${at + 1}`}
                    min={0}
                    max={100}
                    value={level.min}
                    onChange={min => changeLevel(at, { min })}
                    className="w-18 shrink-0"
                  />
                  <TextField
                    aria-label={`Label predikat ${at + 1}`}
                    placeholder="Label Predikat"
                    value={level.label}
                    onChange={label => changeLevel(at, { label })}
                    className="flex-1"
                  />
                </li>
              ))}
            </ul>
          </FormSection>
        </div>
        <div className="lg:sticky lg:top-0">
          <FormatPreview
            config={config}
            bobotConfig={bobotConfig}
            kurikulum={activeKurikulum}
            tab={tab}
            onTab={setTab}
          />
        </div>
      </div>
    </FormPanel>
  );
}
