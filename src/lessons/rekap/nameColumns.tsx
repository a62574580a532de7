import type { MatrixColumn } from '@/ui/Matrix';
import type { ClassRecapRow } from './recapRows';

const NUMBER: MatrixColumn<ClassRecapRow> = {
  key: 'nis',
  title: 'NIS',
  width: 76,
  held: 'left',
  phone: 'hide',
};
const NAME: MatrixColumn<ClassRecapRow> = {
  key: 'nama',
  title: 'Nama Siswa',
  width: 180,
  phoneWidth: 120,
  held: 'left',
};

/** Who stands in a line. Phones have no room for the numbers: two students of one name have theirs below. */
export function nameColumns(rows: readonly ClassRecapRow[]): MatrixColumn<ClassRecapRow>[] {
  const names = rows.map(({ nama }) => nama);
  const twins = new Set(names.filter((name, at) => names.indexOf(name) !== at));
  if (twins.size === 0) return [NUMBER, NAME];
  const render = ({ nama, nis }: ClassRecapRow) =>
    twins.has(nama) ? (
      <>
        <span className="line-clamp-1">{nama}</span>
        <span className="block font-normal text-muted text-xs md:hidden">{nis}</span>
      </>
    ) : (
      nama
    );
  return [NUMBER, { ...NAME, render }];
}
