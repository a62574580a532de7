/*
 * Takes a spreadsheet of assets through three steps: choose a file, look at the first rows, then
 * import. The parsed rows sit in state between choosing and saving, so what is imported is what
 * was read when the file was chosen. Saving stays disabled while there are no rows, and both steps
 * report their failures through the same problem text.
 */
import { FileSpreadsheet, Upload } from 'lucide-react';
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { queryClient } from '@/core/backend/queryClient';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Button } from '@/ui/Button';
import { FileField } from '@/ui/FileField';
import { Notice } from '@/ui/Notice';
import { Table } from '@/ui/Table';
import { codePrefix } from '../assets/assetCode';
import { assetCategories } from '../assets/queries';
import { keepWorkbook } from '../workbook';
import { type ImportedAsset, importedAssets, UnclearPrice } from './importRows';
import { assetTemplate } from './importTemplate';
import { importAssetRows } from './mutations';

interface ImportAsetModalProps {
  user: SessionUser;
  onClose: () => void;
}

/**
 * Limits the rows on display, not those imported. The hint under the file field spells out the
 * number 5 itself, so the two have to change together.
 */
const PREVIEW = 5;

const downloadImportTemplate = () => keepWorkbook(assetTemplate(), 'Template_Import_Aset.xlsx', []);

/**
 * The parser is imported on demand, so its code is loaded when a file is first read and not with
 * the dialog. The raw cells it returns are then turned into assets by importedAssets.
 */
async function readAssets(file: File) {
  const { parseExcelInWorker } = await import('@/core/spreadsheet/excelWorker');
  return importedAssets(await parseExcelInWorker(await file.arrayBuffer()));
}

/** Brings many assets at once from a spreadsheet. */
export function ImportAsetModal({ user, onClose }: ImportAsetModalProps) {
  const { id_sekolah } = user;
  const [file, setFile] = useState<File | null>(null);
  const [rows, setRows] = useState<readonly ImportedAsset[]>([]);
  const [problem, setProblem] = useState('');

  // Clears the former rows and problem before reading, so that a failed file cannot leave an
  // earlier file's rows ready to import. Removing the file passes null and stops after this
  // clearing.
  async function choose(next: File | null) {
    setFile(next);
    setRows([]);
    setProblem('');
    if (!next) return;
    try {
      const found = await readAssets(next);
      setRows(found);
      // A readable file without usable rows is not an error for the parser, so it needs a message
      // of its own.
      if (found.length === 0) setProblem('File Excel kosong atau format tidak sesuai.');
    } catch (error) {
      // UnclearPrice carries a message meant for the user; other errors get a general text about
      // the format.
      const isUnclear = error instanceof UnclearPrice;
      setProblem(isUnclear ? error.message : 'Gagal membaca file Excel. Pastikan format sudah benar.');
    }
  }

  // Returns the success text for FormPanel, or undefined after a failure, which is shown in the
  // dialog instead while the chosen rows stay in place.
  async function save() {
    setProblem('');
    try {
      // Without them all codes would begin alike.
      const categories = await queryClient.fetchQuery(assetCategories(id_sekolah));
      const added = await importAssetRows(id_sekolah, rows, kategori => codePrefix(kategori, categories));
      // Rows that were not added count as already known: 40 rows with 35 added give 5 skipped. If
      // none was added, the answer says so and does not speak of a success.
      const known = rows.length - added;
      if (added === 0) return { title: 'Tidak ada aset baru', text: 'Semua baris sudah ada di katalog.' };
      return {
        title: 'Berhasil!',
        text: `Data aset berhasil diimpor.${known > 0 ? ` ${known} baris dilewati karena sudah ada di katalog.` : ''}`,
      };
    } catch (error) {
      setProblem(messageOf(error));
      return undefined;
    }
  }

  return (
    <FormPanel
      size="lg"
      title="Import Massal Excel"
      note="Unggah data aset dalam format .xlsx atau .xls"
      action="Import ke Database"
      icon={Upload}
      disabled={rows.length === 0}
      onClose={onClose}
      onSave={save}
    >
      <div className="space-y-4">
        <FileField
          aria-label="File Excel"
          accept=".xlsx,.xls"
          refusals={{ kind: 'Harap unggah file Excel (.xlsx atau .xls)' }}
          value={file}
          onChange={choose}
          hint={
            file
              ? rows.length > 0 &&
                `File siap diimpor: ${rows.length} baris${rows.length > PREVIEW ? ' • menampilkan 5 baris pertama' : ''}`
              : 'Format .xlsx atau .xls dengan kolom: Kode, Nama Barang, Kategori, Harga, Jumlah, Kondisi.'
          }
        />
        {!file && (
          <Button icon={FileSpreadsheet} onClick={downloadImportTemplate}>
            Unduh Template Excel
          </Button>
        )}
        {problem && <Notice tone="trouble">{problem}</Notice>}
        {rows.length > 0 && (
          <Table
            label="Pratinjau"
            phone="scroll"
            className="rounded-card border border-line"
            rows={rows.slice(0, PREVIEW)}
            rowKey={row => rows.indexOf(row)}
            columns={[
              {
                key: 'kode',
                title: 'Kode',
                className: 'whitespace-nowrap',
                // An empty code is allowed in the sheet and shown as 'Auto'.
                cell: row => row.kode_inventaris || 'Auto',
              },
              { key: 'nama', title: 'Nama Barang', cell: row => row.nama_barang },
              { key: 'kategori', title: 'Kategori', cell: row => row.kategori.replaceAll('_', ' ') },
              { key: 'jumlah', title: 'Jumlah', numeric: true, cell: row => row.jumlah },
            ]}
          />
        )}
      </div>
    </FormPanel>
  );
}
