/*
 * Lists journal entries as table rows, with a card form of the same content handed to the table as
 * well. It holds no state: a click on a row opens the entry, the buttons edit or print it, and
 * each passes the whole entry to the caller. Topic and description are stored as one text, which
 * `Summary` takes apart for both forms.
 */
import { CloudUpload, Pencil, Printer } from 'lucide-react';
import { clockWithPoint } from '@/core/lib/dates';
import { Badge } from '@/ui/Badge';
import { IconButton } from '@/ui/IconButton';
import { type Column, Table } from '@/ui/Table';
import { isJurnalEditable, parseMateriKegiatan } from '../shared/journalBody';
import { journalDate } from './journalList';
import type { TeachingJournalEntry } from './queries';

interface JournalTableProps {
  entries: readonly TeachingJournalEntry[];
  onOpen: (entry: TeachingJournalEntry) => void;
  onEdit: (entry: TeachingJournalEntry) => void;
  onPrint: (entry: TeachingJournalEntry) => void;
}

const Pending = () => (
  <Badge tone="attention" icon={CloudUpload}>
    Pending
  </Badge>
);

/** Topic and description on one line, or on two where tablets leave little room. */
function Summary({ entry }: { entry: TeachingJournalEntry }) {
  // The dash appears only between two parts that both exist, so an entry with just a topic or just
  // a description shows that part alone.
  const { topik, uraian } = parseMateriKegiatan(entry.materi_kegiatan);
  return (
    <p className="line-clamp-2 text-muted text-sm lg:line-clamp-1">
      {topik && <strong className="font-medium text-ink">{topik}</strong>}
      {topik && uraian && ' - '}
      {uraian}
    </p>
  );
}

export function JournalTable({ entries, onOpen, onEdit, onPrint }: JournalTableProps) {
  const columns: Column<TeachingJournalEntry>[] = [
    {
      key: 'tanggal',
      title: 'Tanggal & Waktu',
      phone: 'hide',
      className: 'w-36 lg:w-56',
      // Shows the seconds as well, which the card leaves out. The date comes from `journalDate`,
      // but the time is when the entry was created, so the two needn't belong to the same day.
      cell: entry => (
        <>
          {journalDate(entry)} {entry.isPendingSync && <Pending />}
          <span className="block font-normal text-muted text-xs tabular-nums">{writtenAt(entry, true)}</span>
        </>
      ),
    },
    {
      key: 'kelas',
      title: 'Kelas & Mapel',
      phone: 'title',
      className: 'w-36 lg:w-48',
      cell: ({ kelas, mata_pelajaran }) => (
        <>
          {kelas}
          <span className="text-muted sm:block"> {mata_pelajaran}</span>
        </>
      ),
    },
    {
      key: 'materi',
      title: 'Materi Kegiatan',
      className: 'max-w-0',
      // `max-w-0` on this column stops a long text from setting its width, so the text is clamped
      // instead of pushing the other columns aside.
      cell: entry => <Summary entry={entry} />,
    },
    {
      key: 'aksi',
      title: 'Aksi',
      phone: 'side',
      className: 'w-24 text-right',
      // Whether an entry can be edited is asked for each row at each render, so the pencil goes
      // once that is over. Printing has no such limit.
      cell: entry => (
        <span className="flex justify-end">
          {isJurnalEditable(entry) && (
            <IconButton icon={Pencil} label="Edit Jurnal (maks. 7 hari)" onClick={() => onEdit(entry)} />
          )}
          <IconButton icon={Printer} label="Cetak Jurnal Ini" onClick={() => onPrint(entry)} />
        </span>
      ),
    },
  ];
  return (
    <Table
      label="Riwayat jurnal mengajar"
      columns={columns}
      rows={entries}
      rowKey={entry => entry.id_jurnal}
      onRowClick={onOpen}
      card={entry => (
        <>
          <p className="mt-0.5 text-muted text-sm">
            {journalDate(entry)} · {writtenAt(entry)} {entry.isPendingSync && <Pending />}
          </p>
          <Summary entry={entry} />
        </>
      )}
    />
  );
}

/**
 * The seconds are padded to two digits behind a point: 7 seconds add ".07". They are read in the
 * device's time zone.
 */
function writtenAt({ created_at }: TeachingJournalEntry, withSeconds = false): string {
  const moment = new Date(created_at);
  const seconds = `.${String(moment.getSeconds()).padStart(2, '0')}`;
  return clockWithPoint(moment) + (withSeconds ? seconds : '');
}
