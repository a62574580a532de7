/*
 * Lets the user choose a class and columns, previews the layout with invented rows and hands the
 * choice to `exportMasterBook` for Excel or PDF. The preview and the export read the same
 * `columns` state, so a change in the checkboxes reaches both. Ticks come from the list outside
 * and narrow the choice further; this panel can clear them but not set them. It stays mounted in
 * `MasterBook` while closed, so class and columns are still there when it is opened again.
 */
import { FileSpreadsheet, FileText } from 'lucide-react';
import { type Key, useState } from 'react';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { Combobox } from '@/ui/Combobox';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { ALL_CLASSES, exportMasterBook } from './actions';
import {
  type ExportColumn,
  inOrder,
  MASTER_BOOK_COLUMNS,
  MASTER_BOOK_DEFAULT_COLUMNS,
  NAME_COLUMN,
} from './exportColumns';
import type { IndexedBook } from './studentList';

interface ExportPanelProps {
  idSekolah: string;
  open: boolean;
  book: IndexedBook;
  /** Ids of the students that were ticked in the list. */
  ticked: ReadonlySet<Key>;
  onUntick: () => void;
  onClose: () => void;
}

/**
 * Rows for the preview, so no real student appears in it. The default class applies when none is
 * chosen and the book has no classes either. Columns without a sample value show a dash.
 */
const samples = (kelas = 'X-1'): Partial<Record<ExportColumn, string>>[] => [
  { NO: '1', 'NAMA LENGKAP': 'Siswa Contoh', 'L/P': 'L', KELAS: kelas },
  { NO: '2', 'NAMA LENGKAP': 'Siswa Kedua', 'L/P': 'P', KELAS: kelas },
];

/** The list of students as a file, with the columns that somebody needs today. */
export function ExportPanel({ idSekolah, open, book, ticked, onUntick, onClose }: ExportPanelProps) {
  // Null stands for all classes and is turned into `ALL_CLASSES` for the export.
  const [kelas, setKelas] = useState<string | null>(null);
  const [columns, setColumns] = useState(MASTER_BOOK_DEFAULT_COLUMNS);
  const { classes } = book;
  // Serves the count in the notice and nothing else; the export gets the ticks and the class
  // themselves. Both conditions must hold: with five students ticked, two of them in the chosen
  // class, the notice says 2.
  const chosen = book.students.filter(
    ({ student }) => ticked.has(student.id) && (!kelas || student.kelas === kelas),
  );
  // Closing is left to the export through `onDone`, so the panel isn't closed by the click itself.
  const take = (format: 'excel' | 'pdf') =>
    exportMasterBook(format, { idSekolah, kelas: kelas ?? ALL_CLASSES, columns, ticked, onDone: onClose });
  // The notice depends on `ticked.size` and not on `chosen`, so it can say 0 when no ticked
  // student is in the chosen class, and the button to clear the ticks stays within reach. A newly
  // checked column is appended and then passed through `inOrder`, so the order of clicking isn't
  // what goes into the state. The box of `NAME_COLUMN` is disabled, so that column can't be
  // unticked here.
  return (
    <Panel
      open={open}
      onClose={onClose}
      size="lg"
      title="Cetak & Ekspor Data"
      footer={
        <>
          <Button icon={FileSpreadsheet} onClick={() => take('excel')}>
            Excel (.xlsx)
          </Button>
          <Button icon={FileText} onClick={() => take('pdf')}>
            PDF Document
          </Button>
        </>
      }
    >
      <div className="space-y-5">
        <Combobox
          label="Filter Kelas"
          placeholder={ALL_CLASSES}
          options={classes.map(name => ({ value: name, label: `Kelas ${name}` }))}
          value={kelas}
          onChange={setKelas}
          className="sm:max-w-72"
        />
        {ticked.size > 0 && (
          <Notice
            action={
              <Button size="sm" onClick={onUntick}>
                Batalkan Pilihan
              </Button>
            }
          >
            Anda akan mencetak {chosen.length} siswa pilihan.
          </Notice>
        )}
        <fieldset>
          <div className="flex flex-wrap items-center gap-2">
            <legend className="mr-auto font-medium text-sm max-sm:w-full">Kustomisasi Kolom</legend>
            <Button size="sm" onClick={() => setColumns(MASTER_BOOK_DEFAULT_COLUMNS)}>
              Set Ringkas
            </Button>
            <Button size="sm" onClick={() => setColumns(MASTER_BOOK_COLUMNS)}>
              Pilih Semua
            </Button>
          </div>
          <div className="mt-1 grid grid-cols-2 gap-x-4 sm:grid-cols-3">
            {MASTER_BOOK_COLUMNS.map(name => (
              <Checkbox
                key={name}
                label={name}
                checked={columns.includes(name)}
                disabled={name === NAME_COLUMN}
                onChange={isChosen =>
                  setColumns(inOrder(isChosen ? [...columns, name] : columns.filter(other => other !== name)))
                }
              />
            ))}
          </div>
        </fieldset>
        <figure>
          <figcaption className="mb-1.5 font-medium text-sm">Live Preview</figcaption>
          <div className="overflow-x-auto rounded-control border border-line">
            <table className="w-full whitespace-nowrap text-xs [&_td]:px-2.5 [&_td]:py-1.5 [&_th]:px-2.5 [&_th]:py-1.5">
              <thead className="bg-sunken text-left text-muted">
                <tr>
                  {columns.map(name => (
                    <th key={name}>{name}</th>
                  ))}
                </tr>
              </thead>
              <tbody className="divide-y divide-line">
                {samples(kelas ?? classes[0]).map(sample => (
                  <tr key={sample.NO}>
                    {columns.map(name => (
                      <td key={name}>{sample[name] ?? '-'}</td>
                    ))}
                  </tr>
                ))}
              </tbody>
            </table>
          </div>
        </figure>
      </div>
    </Panel>
  );
}
