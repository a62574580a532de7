/*
 * Shows the head counts, the mean mark and the number of anomalies, each from its own query
 * through figureOf. Purged or missing marks turn into a dash with a note that tells which of the
 * two it is.
 */
import { Figures } from '@/ui/Figures';
import { figureOf } from '@/ui/figureOf';
import type { CommandCenterData } from './queries';

/**
 * Writes 1234 as 1.234. The format getter returns a bound function, so it can be passed on by
 * itself.
 */
const count = new Intl.NumberFormat('id-ID');

interface KeyFiguresProps {
  data: CommandCenterData;
  onAnomalies: () => void;
}

/** The school in four figures. */
export function KeyFigures({
  data: { totalSiswa, guruList, standing, isPurged },
  onAnomalies,
}: KeyFiguresProps) {
  // Used just to decide on the click; the figure itself is read from the query, so this 0 is not
  // shown while loading.
  const anomalies = standing.data?.totalAnomali ?? 0;
  // An empty class ranking means that no marks exist yet. Without this test the anomaly figure
  // would show a number that rests on no marks.
  const isGraded = !isPurged && standing.data?.peringkatKelas.length !== 0;
  const ungraded = isPurged ? 'Sudah diarsipkan' : 'Belum ada nilai';
  return (
    <Figures
      label="Metrik sekolah"
      figures={[
        { key: 'siswa', label: 'Total Siswa', value: figureOf(totalSiswa, count.format), note: 'Aktif' },
        {
          key: 'nilai',
          label: 'Skor Akademik',
          value: figureOf(standing, ({ rataSekolah }) => (isPurged ? '-' : rataSekolah)),
          note: isGraded ? 'Rata-rata' : ungraded,
        },
        {
          key: 'guru',
          label: 'Total Guru',
          value: figureOf(guruList, ({ length }) => length),
          note: 'Pegawai',
        },
        {
          key: 'anomali',
          label: 'Anomali Siswa',
          value: figureOf(standing, ({ totalAnomali }) => (isGraded ? count.format(totalAnomali) : '-')),
          note: isGraded ? 'Di bawah KKM / kosong' : ungraded,
          onClick: isGraded && anomalies > 0 ? onAnomalies : undefined,
        },
      ]}
    />
  );
}
