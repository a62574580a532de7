/*
 * Offers the settings for the look of printed report cards, from the format to the digital
 * signatures. It holds no state: each control shows a value of the view and hands back only the
 * field it changes, for the owner to merge. The pass marks of the school serve for display here
 * and aren't written into the view.
 */
import { CalendarDays } from 'lucide-react';
import { getKelasLevel } from '@/core/lib/classNames';
import type { KkmMap } from '@/core/session/sessionRecord';
import { kkmForClass } from '@/grades/shared/kkm';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Field } from '@/ui/Field';
import { NumberField } from '@/ui/NumberField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { Switch } from '@/ui/Switch';
import { TextField } from '@/ui/TextField';
import type { PtsConfig } from '../rules/ptsConfig';
import type { CardView, RaporMode } from './cardContent';

const FORMATS = [
  { value: 'standar', label: 'Standar' },
  { value: 'ringkas', label: 'Ringkas' },
] as const;

/**
 * Typed by kind of report and format, so a new value of either fails to compile until it has a
 * hint.
 */
const FORMAT_HINTS: Record<RaporMode, Record<PtsConfig['format'], string>> = {
  PTS: {
    standar: 'Format Lengkap (Formatif, Sumatif, Nilai PTS, Capaian)',
    ringkas: 'Format Ringkas 4 Kolom (No, Mata Pelajaran, Nilai Akhir, Keterangan Predikat)',
  },
  SEMESTER: {
    standar: 'Format Lengkap Rapor Akhir (Nilai Akhir + Capaian Kompetensi / K13)',
    ringkas: 'Format Ringkas 4 Kolom (No, Mata Pelajaran, Nilai Akhir, Keterangan Predikat)',
  },
};

/**
 * The value goes into the view as it is, AUTO included; RaporCard passes it to levelOfCard, which
 * settles the level of each card.
 */
const LEVELS = [
  { value: 'AUTO', label: 'Auto' },
  { value: 'TK', label: 'TK/RA' },
  { value: 'SD', label: 'SD/MI' },
  { value: 'SMP', label: 'SMP/MTs' },
  { value: 'SMA', label: 'SMA/MA' },
] as const;

interface PrintChoicesProps {
  view: CardView;
  /**
   * Gets one changed field at a time, for example only the format, so the owner must keep the
   * others.
   */
  onChange: (change: Partial<CardView>) => void;
  kkmMap: KkmMap;
  /** Of the first student: names the level whose pass mark is shown. */
  kelas: string | null;
  /**
   * Changes only the wording of the switch, which isn't disabled meanwhile.
   */
  isLoadingTtd: boolean;
}

/** How the cards look. The first choice, which report, stands apart from these. */
export function PrintChoices({ view, onChange, kkmMap, kelas, isLoadingTtd }: PrintChoicesProps) {
  // When no level comes out of the class, the label of the pass mark field says Default.
  const level = getKelasLevel(kelas);
  // Goes in as the placeholder of the pass mark field, not as its value, so view.kkm holds only
  // what was set for it.
  const usual = kkmForClass(kelas, kkmMap);
  // For the hint: a mark of 75 under the key 7 reads “7:75”. With no entries the joined text is
  // empty, and the hint falls back to “Default: 75”.
  const rules = Object.entries(kkmMap).map(([key, value]) => `${key}:${value}`);
  return (
    <>
      {/* Explanations only on hover: with them the print button would lie below the window. */}
      <div title={FORMAT_HINTS[view.mode][view.format]}>
        <Field label="Format">
          <SegmentedControl
            wide
            label="Format"
            options={FORMATS}
            value={view.format}
            onChange={format => onChange({ format })}
          />
        </Field>
      </div>
      <div
        title={
          view.jenjang === 'AUTO'
            ? 'Deteksi otomatis berdasarkan rombel kelas dan nama sekolah'
            : `Paksa format ${view.jenjang}`
        }
      >
        <CustomDropdown
          label="Jenjang"
          options={LEVELS}
          value={view.jenjang}
          onChange={jenjang => onChange({ jenjang })}
        />
      </div>
      <TextField
        label="Titimangsa Pembagian Rapor"
        icon={CalendarDays}
        placeholder="Kota, Tanggal Rapor"
        value={view.tanggal}
        onChange={tanggal => onChange({ tanggal })}
      />
      <NumberField
        label={`KKM Setting (${level ? `Kls ${level}` : 'Default'})`}
        min={0}
        max={100}
        placeholder={String(usual)}
        value={view.kkm}
        onChange={kkm => onChange({ kkm })}
        hint={`Aturan KKM aktif dari Pengaturan: ${rules.join(', ') || 'Default: 75'}. Nilai di bawah KKM otomatis berwarna merah.`}
        title="Angka KKM ini otomatis mengikuti Setting sekolah. Anda juga dapat mengetik angka custom jika ingin override."
      />
      <Switch
        label="Tabel Ekskul"
        checked={view.withEkskul}
        onChange={withEkskul => onChange({ withEkskul })}
      />
      <div title="Aktifkan untuk menampilkan TTD Digital dari data Pegawai (cocok untuk kirim PDF ke orang tua). Matikan untuk cetak kertas TTD basah.">
        <Switch
          label={isLoadingTtd ? 'Memuat TTD...' : 'TTD Digital'}
          checked={view.withTtd}
          onChange={withTtd => onChange({ withTtd })}
        />
      </div>
    </>
  );
}
