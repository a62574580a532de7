import type { Tone } from '@/ui/Badge';

export type ArchiveTab = 'alumni' | 'mutasi';

/** What each half of the archive is called, whom it holds, and the colour that tells them apart. */
export const ARCHIVE: Record<
  ArchiveTab,
  { label: string; statuses: string[]; tone: Tone; sheet: string; headColour: string }
> = {
  alumni: {
    label: 'Jejaring Alumni',
    statuses: ['Lulus', 'lulus', 'Alumni'],
    tone: 'good',
    sheet: 'Data Alumni',
    headColour: 'FF059669',
  },
  mutasi: {
    label: 'Mutasi Keluar',
    statuses: ['Mutasi Keluar', 'Mutasi', 'Pindah'],
    tone: 'trouble',
    sheet: 'Data Mutasi',
    headColour: 'FFE11D48',
  },
};

/** In which half somebody stands: while a list is on its way, the rows on screen are those of the other. */
export const halfOf = ({ status }: { status: string }): ArchiveTab =>
  ARCHIVE.alumni.statuses.includes(status) ? 'alumni' : 'mutasi';

export const ACTIVITIES = [
  { value: 'Kuliah', label: 'Kuliah / Studi Lanjut' },
  { value: 'Bekerja', label: 'Bekerja' },
  { value: 'Wirausaha', label: 'Berwirausaha' },
  { value: 'Mencari Kerja', label: 'Sedang Mencari Kerja / Gap Year' },
] as const;

export interface TracerStudyForm {
  aktivitas: (typeof ACTIVITIES)[number]['value'];
  instansi: string;
  jurusan: string;
  tahun: number;
}

export const newTracer = (): TracerStudyForm => ({
  aktivitas: 'Kuliah',
  instansi: '',
  jurusan: '',
  tahun: new Date().getFullYear(),
});

/** The line that is kept of an alumnus; without a major it ends in the blank that older lines have, too. */
export const tracerNote = ({ tahun, aktivitas, instansi, jurusan }: TracerStudyForm): string =>
  `[${tahun}] ${aktivitas} di ${instansi} ${jurusan && `(${jurusan})`}`;
