/** As in the legend, from the ground upwards. */
export const DISCIPLINE_SERIES = [
  { key: 'hadir', label: 'Hadir Tepat', color: 'var(--color-good)' },
  { key: 'terlambat', label: 'Terlambat', color: 'var(--color-attention)' },
  { key: 'alpha', label: 'Sakit / Izin / Alpha', color: 'var(--color-trouble)' },
] as const;
