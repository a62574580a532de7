/*
 * Shows the kept figures of one closed term at a time, with a dropdown to change terms.
 * `archivedPeriods` turns the raw JSON into periods, and each period brings its own `figure`
 * lookup, which takes a section and a name. Only the key of the chosen period is state; the period
 * itself is looked up on each render.
 */
import { Archive } from 'lucide-react';
import { useState } from 'react';
import type { Json } from '@/core/backend/database.types';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { showDecimals } from '@/ui/numbers';
import { archivedPeriods } from './record';

/** What is kept of the terms that have been closed. */
export function ArchivePanel({ archive }: { archive: Json }) {
  const periods = archivedPeriods(archive);
  // The initial value is taken on the first render only, and is null for an empty archive. The
  // hook has to stand before the early return, as hooks must run in the same order each time.
  const [key, setKey] = useState(periods[0]?.key ?? null);
  // A key that is no longer among the periods falls back to the first one. `period` is therefore
  // undefined only when there are no periods at all.
  const period = periods.find(each => each.key === key) ?? periods[0];
  if (!period) {
    return (
      <Card title="Arsip Jejak Akademik & Ibadah">
        <EmptyState
          icon={Archive}
          title="Belum ada arsip historis untuk siswa ini."
          text="Arsip akan dibuat otomatis saat Pembersihan Tahunan."
        />
      </Card>
    );
  }
  const { figure } = period;
  // Only a number is given decimals; whatever else the lookup returns is shown as it is.
  const mean = figure('ringkasan_nilai', 'rata_rata');
  const present = ['sakit', 'izin', 'alpha'].map(name => figure('absensi', name));
  return (
    <Card title="Arsip Jejak Akademik & Ibadah">
      <CustomDropdown
        aria-label="Periode arsip"
        options={periods.map(({ key: value, name }) => ({ value, label: name }))}
        value={period.key}
        onChange={setKey}
        className="mb-4 sm:max-w-64"
      />
      <Figures
        label={`Arsip ${period.name}`}
        figures={[
          {
            key: 'nilai',
            label: 'Rata-Rata Nilai',
            value: typeof mean === 'number' ? showDecimals(mean) : mean,
            note: `Dari ${figure('ringkasan_nilai', 'jumlah_tugas')} Tugas`,
          },
          {
            key: 'hadir',
            label: 'Kehadiran',
            value: figure('absensi', 'hadir'),
            note: `Hari Masuk (S:${present[0]} I:${present[1]} A:${present[2]})`,
          },
          {
            key: 'poin',
            label: 'Poin Pelanggaran',
            value: figure('kedisiplinan', 'total_poin'),
            note: `${figure('kedisiplinan', 'jumlah_kasus')} Kasus Tercatat`,
          },
          {
            key: 'hafalan',
            label: 'Setoran Hafalan',
            value: figure('ibadah', 'jumlah_setoran'),
            note: 'Kali Setoran Selesai',
          },
        ]}
      />
    </Card>
  );
}
