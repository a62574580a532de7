/*
 * Sums the school's assets over all rooms into four headline figures. The query runs with the
 * empty filter, so searching or filtering the list leaves these numbers as they are. The figure
 * for damaged units takes the attention tone as soon as it is above 0.
 */
import { useQuery } from '@tanstack/react-query';
import { Figures } from '@/ui/Figures';
import { NO_FILTER, roomSums, sumOf } from './catalogue';

/** What the school has in all, whatever the list below shows. */
export function CatalogueFigures({ idSekolah }: { idSekolah: string }) {
  const query = useQuery(roomSums(idSekolah, NO_FILTER));
  const rooms = query.data;
  // Until the query has data, rooms is undefined and goes to sumOf as such. The Indonesian locale
  // groups thousands with a dot, so 1250 reads "1.250".
  const show = (key: Parameters<typeof sumOf>[1]) => sumOf(rooms, key).toLocaleString('id');
  return (
    <Figures
      label="Ringkasan aset"
      of={query}
      figures={[
        { key: 'jenis', label: 'Jenis Aset', value: show('jenis'), note: 'item' },
        { key: 'unit', label: 'Total Unit', value: show('unit'), note: 'unit' },
        { key: 'baik', label: 'Kondisi Baik', value: show('baik'), note: 'unit' },
        {
          key: 'rusak',
          label: 'Perlu Perhatian',
          value: show('rusak'),
          note: 'rusak',
          tone: sumOf(rooms, 'rusak') > 0 ? 'attention' : undefined,
        },
      ]}
    />
  );
}
