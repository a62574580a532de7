/*
 * Ranks the students of one class by their mean grade, with medal colours for the first three
 * places. The class names come from the students themselves, and a switch appears when there is
 * more than one. The chosen class goes to rankingOf, whose order is taken as it is: a rank is
 * simply the position in that list.
 */
import { Trophy } from 'lucide-react';
import { useState } from 'react';
import { sortedClasses } from '@/core/lib/classNames';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { Table } from '@/ui/Table';
import { rankingOf } from '../classData';
import { PagedList } from '../PagedList';
import { Nothing, type Room, studentColumn } from '../room';

const MEDALS = ['bg-[#fdeebd] text-[#7a5200]', 'bg-[#e4e9ef] text-[#46536a]', 'bg-[#f6dfcd] text-[#85461a]'];

function Rank({ rank }: { rank: number }) {
  // Ranks start at 1 and the array at 0, so rank 3 reads the last medal. From rank 4 on this is
  // undefined and the circle gets no colour.
  const medal = MEDALS[rank - 1];
  return (
    <span className={cx('mx-auto grid size-8 place-items-center rounded-full', medal)}>
      {rank === 1 ? <Trophy className="size-4" aria-label="1" /> : rank}
    </span>
  );
}

/** A class by its grades; students without any come last, and where nobody has one there is no first. */
export function RankingPanel({ room }: { room: Room }) {
  const { students, openDossier, isWhole } = room;
  const classes = sortedClasses(students.map(({ kelas }) => kelas));
  const [chosen, setChosen] = useState('');
  // The choice counts just while its class is still among the students. Otherwise the first class
  // is used, which also covers the start, and a room without students ends with an empty name.
  const kelas = classes.includes(chosen) ? chosen : (classes[0] ?? '');
  const ranked = rankingOf(students, kelas);
  // A single mean above zero keeps the whole list, students without grades included. If there is
  // none, the list is emptied, so that nobody gets a trophy for standing first among zeros.
  const ranking = ranked.some(({ rataNilai }) => rataNilai > 0) ? ranked : [];
  // The rank adds the page's offset to the index, so with first at 10 the top row is rank 11 and
  // gets no medal. Equal means still get different ranks.
  return (
    <Card
      flush
      title="Peringkat Kelas"
      note="Rata-rata semua nilai tanpa bobot. Peringkat di leger rapor memakai nilai akhir berbobot."
      actions={<Badge>Berdasarkan Rata-rata</Badge>}
    >
      {classes.length > 1 && (
        <div className="px-4 pb-3 lg:px-5">
          <SegmentedControl
            label="Kelas"
            options={classes.map(name => ({ value: name, label: name }))}
            value={kelas}
            onChange={setChosen}
          />
        </div>
      )}
      {ranking.length === 0 && <Nothing isWhole={isWhole}>Belum ada data nilai.</Nothing>}
      <PagedList items={ranking} unit="siswa" of={kelas}>
        {(shown, first) =>
          shown.length > 0 && (
            <Table
              label="Peringkat Kelas"
              rows={shown}
              rowKey={({ nis }) => nis}
              onRowClick={({ nis }) => openDossier(nis)}
              className="border-line border-t"
              columns={[
                studentColumn('RANK', (_, index) => <Rank rank={first + index + 1} />),
                {
                  key: 'nilai',
                  title: 'NILAI AKHIR',
                  numeric: true,
                  phone: 'side',
                  // The colour is decided by the exact mean and the text is rounded: with a pass
                  // mark of 75, a mean of 74.96 reads 75.0 but keeps the trouble colour.
                  cell: ({ rataNilai, kkm }) => (
                    <b className={rataNilai >= kkm ? 'text-good' : 'text-trouble'}>
                      {rataNilai > 0 ? rataNilai.toFixed(1) : '-'}
                    </b>
                  ),
                },
              ]}
            />
          )
        }
      </PagedList>
    </Card>
  );
}
