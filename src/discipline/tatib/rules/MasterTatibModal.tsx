/*
 * Shows a school's catalogue of conduct rules in a dialog, with tabs to narrow it, and lets
 * permitted roles exchange it as Excel files. One query feeds everything: its rules give the tabs
 * and counts, the table and the export. The paradigm decides whether rules are grouped by kind or
 * by category, and which texts and templates apply. SpreadsheetBox keeps its own busy state for an
 * import and reports the outcome through dialogs.
 */
import { useQuery } from '@tanstack/react-query';
import { Download, FileSpreadsheet, RotateCw, Upload } from 'lucide-react';
import { useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { RestsOn } from '@/core/backend/readAnew';
import { exportWorkbook } from '@/core/documents/exportWorkbook';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { SheetTask } from '@/core/spreadsheet/workbookTask';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { type Column, Table } from '@/ui/Table';
import { Tabs } from '@/ui/Tabs';
import { mayKeepRules } from '../../shared/access';
import { type ConductKind, kindOf } from '../../shared/points';
import { type Paradigm, WORDS } from '../paradigm';
import { categoryOf, exportFile, exportSheets, TEMPLATE_FILES, templateSheets } from './catalogueSheets';
import { importTatibExcel } from './importTatibExcel';
import { type ConductRule, loadMasterTatib } from './queries';

/**
 * Sits beside kinds and categories as a tab value, and is the one value that switches filtering
 * off.
 */
const ALL = 'semua';

/**
 * The order of the entries is also the order of the tabs in the "sra" paradigm. The sign is for
 * display: stored points carry none of it, so a restitution of 10 reads "-10".
 */
const KINDS: Record<ConductKind, { label: string; tone: 'trouble' | 'good' | 'care'; sign: string }> = {
  pelanggaran: { label: 'Pembinaan', tone: 'trouble', sign: '+' },
  penghargaan: { label: 'Apresiasi', tone: 'good', sign: '+' },
  restitusi: { label: 'Restitusi', tone: 'care', sign: '-' },
};

const TEXTS: Record<Paradigm, { title: string; note: string; sheets: string }> = {
  sra: {
    title: 'Master Dispo (Disiplin Positif)',
    note: 'Format Excel Multi-Sheet: Pelanggaran, Penghargaan, Restitusi',
    sheets:
      'Template Excel dilengkapi 3 sheet terpisah: Sheet Pelanggaran, Sheet Penghargaan, dan Sheet Restitusi dengan warna dan styling siap pakai.',
  },
  konvensional: {
    title: 'Master Tatib (Konvensional)',
    note: 'Format Excel Multi-Sheet: Pelanggaran Ringan, Sedang, Berat',
    sheets:
      'Template Excel dilengkapi 3 sheet terpisah: Pelanggaran Ringan, Pelanggaran Sedang, dan Pelanggaran Berat.',
  },
};

interface MasterTatibModalProps {
  user: SessionUser;
  paradigmMode: Paradigm;
  onClose: () => void;
}

/** The school's own rules; they come and go by spreadsheet. */
export function MasterTatibModal({ user, paradigmMode, onClose }: MasterTatibModalProps) {
  const catalogue = useQuery(loadMasterTatib(user.id_sekolah));
  const [tab, setTab] = useState(ALL);
  // Until the query has data the list is empty, so the counts and tabs can be drawn from the first
  // render.
  const rules = catalogue.data ?? [];
  const isPositive = paradigmMode === 'sra';
  // Must return the same values that the tabs below are built from, or a tab would match no rule.
  const groupOf = (rule: ConductRule) => (isPositive ? kindOf(rule.tipe) : categoryOf(rule));
  // The "sra" tabs are fixed and appear even for a kind without rules. The others come from the
  // rules at hand: the Set drops repeats and keeps the order in which categories first occur, and
  // rules without a category share "Umum".
  const groups = isPositive
    ? Object.entries(KINDS).map(([value, { label }]) => ({ value, label }))
    : [...new Set(rules.map(categoryOf))].map(value => ({ value, label: value }));
  const shown = tab === ALL ? rules : rules.filter(rule => groupOf(rule) === tab);

  const columns: Column<ConductRule>[] = [
    { key: 'nama', title: 'Nama', cell: rule => rule.jenis_pelanggaran },
    {
      key: 'tipe',
      title: 'Jenis',
      // Outside "sra" the badge reads "Pelanggaran" whatever kind is stored, while the sign in the
      // points column still follows the kind.
      cell: rule => {
        const { label, tone } = KINDS[kindOf(rule.tipe)];
        return isPositive ? <Badge tone={tone}>{label}</Badge> : <Badge tone="trouble">Pelanggaran</Badge>;
      },
    },
    { key: 'kategori', title: 'Kategori', cell: rule => rule.kategori },
    {
      key: 'poin',
      title: 'Poin',
      numeric: true,
      phone: 'side',
      cell: rule => <b className="font-semibold">{`${KINDS[kindOf(rule.tipe)].sign}${rule.poin}`}</b>,
    },
  ];

  // The role check hides the spreadsheet box alone; the list itself shows for every role. The box
  // receives the full rules rather than the filtered ones, so an export ignores the open tab.
  // AsyncView gets the filtered rows only once data exists: handing it the empty fallback instead
  // would make a catalogue that is still loading look like one without rules.
  return (
    <Panel open onClose={onClose} size="xl" title={TEXTS[paradigmMode].title} note={TEXTS[paradigmMode].note}>
      {mayKeepRules(user.role) && (
        <SpreadsheetBox idSekolah={user.id_sekolah} paradigm={paradigmMode} rules={rules} />
      )}
      <Tabs
        tabs={[{ value: ALL, label: `Semua (${rules.length})` }, ...groups]}
        value={tab}
        onChange={setTab}
      />
      <div className="my-2 flex items-center justify-between text-muted text-sm">
        Menampilkan {shown.length} Pasal
        <Button
          size="sm"
          variant="ghost"
          icon={RotateCw}
          busy={catalogue.isFetching}
          onClick={() => void catalogue.refetch()}
        >
          Refresh
        </Button>
      </div>
      <AsyncView
        query={{ ...catalogue, data: catalogue.data && shown }}
        errorTitle="Daftar pasal belum bisa dimuat"
        empty={<EmptyState title="Belum ada pasal untuk kategori ini." />}
      >
        {rows => <Table label="Pasal" columns={columns} rows={rows} rowKey={({ id }) => id} />}
      </AsyncView>
    </Panel>
  );
}

/**
 * Both downloads pass through here and differ in restsOn: the template gives an empty list, since
 * its sheets come from constants, and the export of school data leaves it out.
 */
const writeWorkbook = (sheets: SheetTask[], fileName: string, failure: string, restsOn?: RestsOn) =>
  exportWorkbook({ task: sheets, name: fileName, restsOn }, { title: 'Error', text: failure });

interface SpreadsheetBoxProps {
  idSekolah: string;
  paradigm: Paradigm;
  rules: readonly ConductRule[];
}

function SpreadsheetBox({ idSekolah, paradigm, rules }: SpreadsheetBoxProps) {
  // The file input is hidden, so the visible upload button reaches it through this ref to open the
  // file picker.
  const chooser = useRef<HTMLInputElement>(null);
  const [isImporting, setImporting] = useState(false);
  const { short } = WORDS[paradigm];

  const downloadTatibTemplate = () =>
    writeWorkbook(
      templateSheets(paradigm),
      TEMPLATE_FILES[paradigm],
      'Gagal membuat file template Excel: ',
      [],
    );

  // With no rules at all it stops at a warning and writes no file. The check looks at the whole
  // catalogue, not at the tab on screen.
  function exportTatibExcel() {
    if (rules.length === 0)
      return dialogService.fire('Data Kosong', 'Belum ada data master tatib untuk diekspor.', 'warning');
    return writeWorkbook(
      exportSheets(rules, paradigm),
      exportFile(paradigm),
      'Gagal mengekspor data ke Excel: ',
    );
  }

  // The caller has already taken the File out of the input's list, so clearing the input does not
  // lose it.
  async function importFile(file: File | undefined) {
    // Emptied, so that the same file can be chosen again.
    chooser.current!.value = '';
    // Without a chosen file there is nothing to do, and the button must not turn busy.
    if (!file) return;
    // Set before the first await, so the button shows as busy for as long as the file is being
    // worked on.
    setImporting(true);
    try {
      const done = await importTatibExcel(idSekolah, file);
      const text = `${done.rules} pasal berhasil disinkronkan dari ${done.sheets} sheet Excel.`;
      void dialogService.fire('Sinkronisasi Multi-Sheet Berhasil!', text, 'success');
    } catch (error) {
      console.error(error);
      // An error without a usable message falls back to a general text, so the dialog is not left
      // blank.
      const reason = messageOf(error) || 'Gagal memproses file Excel multi-sheet.';
      void dialogService.fire('Gagal', reason, 'error');
    } finally {
      // Runs after success and failure alike; otherwise a rejected file would leave the button
      // busy until the dialog is opened again.
      setImporting(false);
    }
  }

  return (
    <section className="mb-4 rounded-card border border-line p-4">
      <h3 className="font-semibold text-sm">Sinkronisasi Excel Multi-Sheet {short}</h3>
      <p className="mt-1 text-muted text-sm">{TEXTS[paradigm].sheets}</p>
      <div className="mt-3 flex flex-wrap gap-2 max-sm:*:w-full">
        <Button icon={Download} onClick={() => void downloadTatibTemplate()}>
          Unduh Template Multi-Sheet
        </Button>
        <Button icon={FileSpreadsheet} onClick={() => void exportTatibExcel()}>
          Ekspor Data {short} ({rules.length})
        </Button>
        <Button variant="primary" icon={Upload} busy={isImporting} onClick={() => chooser.current?.click()}>
          {isImporting ? 'Memproses Seluruh Sheet...' : 'Unggah Excel (Otomatis Baca Semua Sheet)'}
        </Button>
      </div>
      <input
        ref={chooser}
        type="file"
        hidden
        accept=".xlsx,.xls"
        aria-label="File Excel"
        onChange={event => void importFile(event.target.files?.[0])}
      />
    </section>
  );
}
