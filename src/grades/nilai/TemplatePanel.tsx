/*
 * Lets a teacher download an Excel template filled with the chosen class, and upload it again with
 * scores. The download needs a class with students and an evaluation name not yet saved; the
 * workbook is built in a worker and then handed to the download helper. The upload only passes the
 * chosen file to the import hook, which does the rest. The panel folds away, but the feature tour
 * can hold it open.
 */
import { Compass, Download, Upload } from 'lucide-react';
import { useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { messageOf } from '@/core/lib/text';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Disclosure } from '@/ui/Disclosure';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { buildNilaiTemplateExcelTask, templateFileName } from './nilaiTemplate';
import { findSavedEvaluation } from './savedEvaluations';
import type { GradeBook } from './useGradeBook';
import type { GradeImport } from './useGradeImport';

interface TemplatePanelProps {
  book: GradeBook;
  imports: GradeImport;
  /** The guide points at what lies inside. */
  isTourOpen: boolean;
  onTour: () => void;
}

/** The way out to a spreadsheet, and back. */
export function TemplatePanel({ book, imports, isTourOpen, onTour }: TemplatePanelProps) {
  const { scope, roll, evaluations, typedName, kkm, isReadOnly } = book;
  const { kelas, mapel, tahun_ajaran, semester } = scope;
  const isDesktop = useIsDesktop();
  // The screen size decides only the first state. A later change of width neither opens nor closes
  // the panel.
  const [isOpen, setOpen] = useState(isDesktop);
  const [isBuilding, setBuilding] = useState(false);
  const file = useRef<HTMLInputElement>(null);
  const name = typedName.trim();
  // Looked up by the trimmed name. A match blocks the download, changes the button's title and
  // shows how many students already have a score.
  const existing = findSavedEvaluation(evaluations, name);
  // A roll that has not loaded gives an empty list, which keeps both buttons disabled through
  // hasClass. A missing name becomes an empty string for the template.
  const students = (roll.data ?? []).map(({ nis, nama }) => ({ nis, nama: nama ?? '' }));
  const hasClass = kelas !== '' && students.length > 0;

  async function handleDownloadTemplate() {
    // A second click while the workbook is being built is ignored.
    if (isBuilding) return;
    setBuilding(true);
    try {
      const task = buildNilaiTemplateExcelTask({
        jenis: name,
        kelas,
        mapel,
        kkm,
        tahunAjaran: tahun_ajaran,
        semester,
        students,
      });
      await hybridDownloadBlob(await generateExcelInWorker(task), templateFileName(kelas, mapel, name), []);
    } catch (error) {
      void dialogService.fire(
        'Gagal Unduh Template',
        messageOf(error) || 'Gagal membuat file template Excel.',
        'error',
      );
    } finally {
      // Runs after a failure too; otherwise the button would stay busy and no further attempt
      // would be possible.
      setBuilding(false);
    }
  }

  // The title explains what the button waits for. A missing name comes before a name already
  // taken, and the plain invitation remains when neither applies.
  let title = `Unduh Template Excel untuk "${name}"`;
  if (!name) title = 'Isi Informasi Evaluasi / Tugas terlebih dahulu';
  else if (existing) title = `Evaluasi "${name}" sudah ada di database`;

  // The tour's flag is only added to the panel's own state and does not overwrite it. Importing is
  // possible without a typed name, unlike downloading, but the button is absent in a read-only
  // book.
  return (
    <div id="tour-nilai-template-studio">
      <Disclosure
        title="Template & Import Excel"
        side={<Badge>Khusus TaviNelo</Badge>}
        open={isOpen || isTourOpen}
        onToggle={setOpen}
      >
        <p className="text-muted text-sm">
          {!name && (
            <>
              Isi <b>Informasi Evaluasi</b> untuk mengaktifkan tombol <b>Unduh Template</b>.
            </>
          )}
          {name &&
            (existing
              ? `Evaluasi "${name}" sudah ada (${existing.count} siswa). Ketik nama baru untuk unduh template.`
              : `Siap unduh template "${name}" (${students.length} siswa ${kelas}).`)}
        </p>
        <div className="mt-3 flex gap-2 *:flex-auto *:px-2.5">
          <Button
            id="tour-nilai-btn-download"
            icon={Download}
            title={title}
            busy={isBuilding}
            disabled={!hasClass || !name || !!existing}
            onClick={handleDownloadTemplate}
          >
            Unduh Template
          </Button>
          {!isReadOnly && (
            <Button
              id="tour-nilai-btn-import"
              icon={Upload}
              busy={imports.isImporting}
              disabled={!hasClass}
              onClick={() => file.current?.click()}
            >
              Import Excel
            </Button>
          )}
        </div>
        <input
          ref={file}
          type="file"
          accept=".xlsx,.xls"
          aria-label="File Excel nilai"
          className="hidden"
          onChange={event => {
            // The file is taken out before the field is emptied, since that also empties its list.
            // If the user cancels, there is no file and nothing is imported.
            const [chosen] = event.target.files ?? [];
            // The same file can be chosen again once it is mended.
            event.target.value = '';
            if (chosen) void imports.handleImportExcel(chosen);
          }}
        />
        <Button
          variant="ghost"
          size="sm"
          icon={Compass}
          title="Lihat Panduan Template & Import Excel"
          onClick={onTour}
          className="mt-2 -ml-2.5"
        >
          Panduan
        </Button>
      </Disclosure>
    </div>
  );
}
