/*
 * Renders the time rules of the settings form and reports each edit as a change of one field. It
 * holds no state: values come from the form, and the parent merges what onChange gets. The chosen
 * mode decides which fields are on show, the reminder minutes for 'dinamis' or the two clock times
 * for the others, while the tolerance is there in both. Fields that are hidden keep their values
 * in the form, so switching back and forth loses nothing.
 */
import { Card } from '@/ui/Card';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { DateField } from '@/ui/DateField';
import { NumberField } from '@/ui/NumberField';
import type { RulesProps } from './LocationRules';

/**
 * The values are what is stored in tipe_kehadiran and what the branch below compares with, so
 * changing one means changing both. The constant assertion keeps them as literal types.
 */
const MODES = [
  {
    value: 'tetap',
    label: 'Jam Masuk Tetap',
    text: 'Guru diwajibkan absen pagi sebelum batas waktu yang sama setiap hari.',
  },
  {
    value: 'dinamis',
    label: 'Sesuai Jam Mengajar',
    text: 'Batas absen disesuaikan otomatis dengan jadwal mengajar pertama guru di hari tersebut.',
  },
] as const;

/** When teachers have to be there. */
export function TimeRules({ form, onChange }: RulesProps) {
  // Number fields may be empty while someone types, and are filled in on leaving them. The
  // reminder uses ||, so both empty and 0 become 10; the tolerance uses ??, so empty becomes 0 and
  // a typed 0 stays. checkForm applies the same fallbacks on saving, which covers a field that was
  // never left.
  return (
    <Card title="Aturan Waktu & Keterlambatan" note="Batas toleransi dan mode absensi harian guru">
      <div className="space-y-5">
        <div>
          <p aria-hidden="true" className="mb-1.5 font-medium text-sm">
            Tipe Kehadiran Guru
          </p>
          <ChoiceTiles
            label="Tipe Kehadiran Guru"
            options={MODES}
            value={form.tipe_kehadiran}
            onChange={tipe_kehadiran => onChange({ tipe_kehadiran })}
          />
        </div>
        <div className="grid gap-5 sm:grid-cols-2">
          {form.tipe_kehadiran === 'dinamis' ? (
            <NumberField
              label="Waktu Pengingat & Penguncian (Menit)"
              hint="Sistem akan mengirim notifikasi masuk dan membuka absen pulang dalam jeda menit ini dari jam mulai jadwal pertama / jam selesai jadwal terakhir."
              min={0}
              value={form.menit_pengingat_dinamis}
              onChange={menit_pengingat_dinamis => onChange({ menit_pengingat_dinamis })}
              onBlur={() => onChange({ menit_pengingat_dinamis: form.menit_pengingat_dinamis || 10 })}
            />
          ) : (
            <>
              <DateField
                kind="time"
                label="Batas Absen Pagi (Jam Masuk)"
                hint={'Guru yang absen melewati jam ini akan berstatus "Telat".'}
                value={form.jam_masuk}
                onChange={jam_masuk => onChange({ jam_masuk })}
              />
              <DateField
                kind="time"
                label="Waktu Absen Pulang (Jam Pulang)"
                hint="Tombol absen pulang hanya bisa ditekan setelah jam ini."
                value={form.jam_pulang || '14:00'}
                onChange={jam_pulang => onChange({ jam_pulang })}
              />
            </>
          )}
          <NumberField
            label="Toleransi Keterlambatan (Menit)"
            hint="Waktu kelonggaran sebelum dinyatakan benar-benar terlambat."
            min={0}
            max={120}
            end={<span className="pr-2">Menit</span>}
            value={form.toleransi_menit}
            onChange={toleransi_menit => onChange({ toleransi_menit })}
            onBlur={() => onChange({ toleransi_menit: form.toleransi_menit ?? 0 })}
          />
        </div>
      </div>
    </Card>
  );
}
