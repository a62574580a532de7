import { Figures } from '@/ui/Figures';
import { figureOf } from './figureOf';
import type { CommandCenterData } from './queries';

const count = new Intl.NumberFormat('id-ID');

interface KeyFiguresProps {
  data: CommandCenterData;
  onAnomalies: () => void;
}

/** The school in four figures. */
export function KeyFigures({ data: { totalSiswa, guruList, standing }, onAnomalies }: KeyFiguresProps) {
  const anomalies = standing.data?.radarList.length ?? 0;
  return (
    <Figures
      label="Metrik sekolah"
      figures={[
        { key: 'siswa', label: 'Total Siswa', value: figureOf(totalSiswa, count.format), note: 'Aktif' },
        {
          key: 'nilai',
          label: 'Skor Akademik',
          value: figureOf(standing, ({ rataSekolah }) => rataSekolah),
          note: 'Rata-rata',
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
          value: figureOf(standing, ({ radarList }) => count.format(radarList.length)),
          note: 'Di bawah KKM / kosong',
          onClick: anomalies > 0 ? onAnomalies : undefined,
        },
      ]}
    />
  );
}
