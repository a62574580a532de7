/*
 * Ranks the students of a school by their conduct points and opens the details of the one that is
 * clicked. One query brings the ranking; paradigm and view pick one of three lists, and search and
 * class narrow it without another request from here. The list then decides everything below it:
 * the texts, whether there is a podium, which points are shown and which badges. Ranks divides the
 * entries between the podium and a virtual list, and both report a click through the same onOpen,
 * which sets the entry for the dialog.
 */
import { useQuery } from '@tanstack/react-query';
import { Award, SmilePlus, Trophy } from 'lucide-react';
import { useMemo, useState } from 'react';
import { ifRecorded } from '@/core/lib/coverage';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { FilterBar } from '@/ui/FilterBar';
import { Person } from '@/ui/Person';
import { SearchField } from '@/ui/SearchField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { VirtualList } from '@/ui/VirtualList';
import { ConductDetailDialog } from './detail/ConductDetailDialog';
import type { Paradigm } from './paradigm';
import {
  ALL_CLASSES,
  type ConductRankingEntry,
  fetchPeringkatTatib,
  listOf,
  type RankingList,
  type RankingView,
  rankedClasses,
  rankedEntries,
  recordsIn,
} from './ranking';

/**
 * Offered only under sra. These are views, not lists: listOf turns the paradigm and the view into
 * the list that is shown.
 */
const VIEWS = [
  { value: 'teladan', label: 'Siswa Teladan' },
  { value: 'pembinaan', label: 'Daftar Pendampingan' },
] as const;

/**
 * Texts by list. The second part of empty is optional: sanksi has none, so its empty state
 * consists of a title alone.
 */
const TEXTS: Record<RankingList, { title: string; note: string; empty: [title: string, text?: string] }> = {
  teladan: {
    title: 'Podium Siswa Teladan',
    note: 'Apresiasi tertinggi untuk siswa berprestasi dan berkarakter mulia.',
    empty: [
      'Belum ada catatan apresiasi karakter.',
      'Berikan apresiasi pada siswa yang berinisiatif baik di sekolah!',
    ],
  },
  pembinaan: {
    title: 'Daftar Pendampingan Karakter',
    note: 'Fokus pada pembimbingan berkelanjutan dan pemulihan restitusi siswa secara bermartabat. Restitusi mengurangi poin beban.',
    empty: ['Tidak ada siswa dalam daftar pendampingan aktif.', 'Seluruh siswa berada dalam zona kondusif.'],
  },
  sanksi: {
    title: 'Peringkat Pelanggaran',
    note: 'Daftar akumulasi poin sanksi tertinggi: pelanggaran dan keterlambatan, dikurangi restitusi.',
    empty: ['Belum ada data pelanggaran.'],
  },
};

interface PeringkatTabProps {
  user: SessionUser;
  paradigm: Paradigm;
}

/** Who sets an example, and who needs a talk. */
export function PeringkatTab({ user, paradigm }: PeringkatTabProps) {
  // The whole ranking of the school; what follows is derived from it on the device.
  const ranking = useQuery(fetchPeringkatTatib(user.id_sekolah));
  // Kept even while the switch isn't drawn, so listOf gets a view under either paradigm.
  const [view, setView] = useState<RankingView>('teladan');
  const [search, setSearch] = useState('');
  const [kelas, setKelas] = useState(ALL_CLASSES);
  // Holds the entry itself, not its number, so the dialog stays on that student when a filter or a
  // newer ranking changes the list behind it. Null means closed.
  const [opened, setOpened] = useState<ConductRankingEntry | null>(null);
  const list = listOf(paradigm, view);
  const { title, note, empty } = TEXTS[list];
  // The text for pembinaan claims that all students do well, which an empty list alone doesn't
  // prove. It therefore passes through ifRecorded together with what recordsIn finds in the
  // ranking. The texts of the other lists go through as they are.
  const text =
    list === 'pembinaan' && empty[1] ? ifRecorded(recordsIn(ranking.data ?? []), empty[1]) : empty[1];
  // Depends on ranking.data and not on the fallback array, which is a new one at each render and
  // would defeat the memo. The classes come from the full ranking, so choosing one doesn't shorten
  // the dropdown.
  const classes = useMemo(() => rankedClasses(ranking.data ?? []), [ranking.data]);
  const entries = useMemo(
    () => rankedEntries(ranking.data ?? [], list, search, kelas),
    [ranking.data, list, search, kelas],
  );

  // AsyncView gets the filtered entries in place of the data, but only once there is data:
  // otherwise the empty array would pass for a loaded ranking without students. With a search or a
  // class set, an empty result says that nobody matches, since the usual text would speak for the
  // whole school. The filter bar counts the class as 0 or 1 active filters.
  return (
    <div className="space-y-4">
      {paradigm === 'sra' && (
        <SegmentedControl wide label="Daftar" options={VIEWS} value={view} onChange={setView} />
      )}
      <Card title={title} note={note}>
        <FilterBar
          search={
            <SearchField value={search} onChange={setSearch} placeholder="Cari nama atau NIS siswa..." />
          }
          active={Number(kelas !== ALL_CLASSES)}
          count={ranking.data && `${entries.length} siswa`}
        >
          <CustomDropdown
            aria-label="Kelas"
            options={[
              { value: ALL_CLASSES, label: 'Semua Kelas' },
              ...classes.map(value => ({ value, label: `Kelas ${value}` })),
            ]}
            value={kelas}
            onChange={setKelas}
          />
        </FilterBar>
        <AsyncView
          query={{ ...ranking, data: ranking.data && entries }}
          errorTitle="Peringkat belum bisa dimuat"
          empty={
            <EmptyState
              icon={list === 'pembinaan' ? SmilePlus : Award}
              title={search || kelas !== ALL_CLASSES ? 'Tidak ada siswa yang cocok.' : empty[0]}
              text={search || kelas !== ALL_CLASSES ? undefined : text}
            />
          }
        >
          {shown => <Ranks entries={shown} list={list} onOpen={setOpened} />}
        </AsyncView>
      </Card>
      {opened && (
        <ConductDetailDialog
          user={user}
          siswa={opened}
          paradigmMode={paradigm}
          onClose={() => setOpened(null)}
        />
      )}
    </div>
  );
}

/**
 * Shared by Ranks and Podium. The entries have to come in ranking order, because places are taken
 * from their position.
 */
interface RanksProps {
  entries: readonly ConductRankingEntry[];
  list: RankingList;
  onOpen: (entry: ConductRankingEntry) => void;
}

/**
 * The first three go to the podium and the rest to the list, except for pembinaan, where nobody is
 * put on a stage and all are listed.
 */
function Ranks({ entries, list, onOpen }: RanksProps) {
  const isDesktop = useIsDesktop();
  const hasPodium = list !== 'pembinaan';
  const first = hasPodium ? 3 : 0;
  // Places continue after the podium: with first = 3 the row at index 0 gets 3 + 0 + 1 = 4, and
  // without a podium it gets 1. They count within the entries given, so a filtered list is
  // numbered from 1 again.
  const rows = useMemo(
    () => entries.slice(first).map((entry, index) => ({ entry, place: first + index + 1 })),
    [entries, first],
  );
  // The number of the student is the key of a row, so it must occur only once in the entries.
  // Badges are left out for teladan, whose note already tells how often the student was praised.
  return (
    <>
      {hasPodium && <Podium entries={entries.slice(0, 3)} list={list} onOpen={onOpen} />}
      <VirtualList
        label={TEXTS[list].title}
        items={rows}
        itemKey={({ entry }) => entry.nis}
        estimate={64}
        columns={isDesktop ? 2 : 1}
        gap={4}
        className="mt-3"
      >
        {({ entry, place }) => (
          <Person
            name={entry.nama}
            lead={place}
            note={
              list === 'teladan' ? `${entry.kelas} • ${entry.penghargaan}x Apresiasi Karakter` : entry.kelas
            }
            side={<Points entry={entry} list={list} />}
            onClick={() => onOpen(entry)}
            className="py-1.5 pr-2"
          >
            {list !== 'teladan' && <Marks entry={entry} list={list} />}
          </Person>
        )}
      </VirtualList>
    </>
  );
}

/**
 * For teladan the points of appreciation with a plus, for the other two lists the total. The
 * caption names which of them it is.
 */
function Points({ entry, list }: { entry: ConductRankingEntry; list: RankingList }) {
  const caption = { teladan: 'Apresiasi', pembinaan: 'Poin Beban', sanksi: 'Poin Sanksi' }[list];
  return (
    <>
      <b className="block font-semibold text-base leading-tight">
        {list === 'teladan' ? `+${entry.poinPenghargaan}` : entry.totalPoin}
      </b>
      <span className="text-muted text-xs">{caption}</span>
    </>
  );
}

/**
 * Badges for what lies behind the total; a count of 0 gets none. Two late arrivals worth 10 points
 * read "2x Telat (+10)" under sanksi and "2x Terlambat (+10)" under pembinaan. Restitusi and
 * appreciation appear only under pembinaan, so a sanksi row shows just what adds points.
 */
function Marks({ entry, list }: { entry: ConductRankingEntry; list: RankingList }) {
  const { totalTelat, poinTelat, pelanggaran, restitusi, penghargaan } = entry;
  const isMentoring = list === 'pembinaan';
  return (
    <>
      {totalTelat > 0 && (
        <Badge tone="attention">
          {totalTelat}x {isMentoring ? 'Terlambat' : 'Telat'} (+{poinTelat})
        </Badge>
      )}
      {pelanggaran > 0 && (
        <Badge>{isMentoring ? `${pelanggaran} Catatan Pembinaan` : `${pelanggaran}x Pelanggaran`}</Badge>
      )}
      {isMentoring && restitusi > 0 && <Badge tone="care">{restitusi}x Restitusi</Badge>}
      {isMentoring && penghargaan > 0 && <Badge tone="good">{penghargaan}x Apresiasi</Badge>}
    </>
  );
}

/** Second, first, third, as on a stage. */
const STAGE = [
  { place: 2, height: 'min-h-36' },
  { place: 1, height: 'min-h-42' },
  { place: 3, height: 'min-h-32' },
];

/** Model students may shine; whoever leads in sanctions gets the same shape without any gold. */
function Podium({ entries, list, onOpen }: RanksProps) {
  // Besides the colours and the trophy, this picks the number: appreciation for teladan, the total
  // for sanksi.
  const isProud = list === 'teladan';
  return (
    <ol className="mx-auto mt-4 flex max-w-xl items-end gap-2">
      {STAGE.map(({ place, height }) => {
        // Places start at 1 and the array at 0, so place 2 reads entries[1]. With fewer than three
        // students the entry is undefined, yet the list item stays: it holds its share of the
        // width, and a lone first place remains in the middle.
        const entry = entries[place - 1];
        return (
          <li key={place} className="min-w-0 flex-1">
            {entry && (
              <button
                type="button"
                onClick={() => onOpen(entry)}
                className={cx(
                  'flex w-full flex-col items-center justify-end gap-0.5 rounded-t-card px-1.5 py-2 text-center',
                  height,
                  isProud ? 'bg-accent-soft hover:bg-accent-line/60' : 'bg-sunken hover:bg-line',
                  isProud && place === 1 && 'accent-gradient text-white hover:opacity-95',
                )}
              >
                {isProud && place === 1 && <Trophy className="size-6" aria-hidden />}
                <span className="font-semibold text-lg leading-tight">{place}</span>
                <span className="line-clamp-2 font-medium text-sm leading-tight">{entry.nama}</span>
                <span className="text-xs">{entry.kelas}</span>
                <span className="font-semibold tabular-nums">
                  {isProud ? `+${entry.poinPenghargaan}` : entry.totalPoin}
                </span>
                <span className="text-xs">{isProud ? 'Apresiasi' : 'Poin'}</span>
              </button>
            )}
          </li>
        );
      })}
    </ol>
  );
}
