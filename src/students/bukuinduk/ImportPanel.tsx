/*
 * Hands a chosen spreadsheet to importStudentWorkbook and shows its progress, its log and the
 * existing students it changed. While it runs, the listener writes straight into the panel's
 * state, and questions are put to the user in a dialog whose yes or no goes back to the import.
 * The result then takes one of two ways: if rows were refused, doubled or unread, the panel stays
 * filled so that the log can be read. Otherwise it empties and closes, and a dialog tells the
 * outcome. Both ways draw the changed students with the same component.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import { FileField } from '@/ui/FileField';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { Progress } from '@/ui/Progress';
import type { StudentChange } from './importRows';
import {
  type ImportProgress,
  type ImportQuestion,
  type ImportResult,
  importStudentWorkbook,
} from './importStudentWorkbook';

interface ImportPanelProps {
  idSekolah: string;
  open: boolean;
  onClose: () => void;
}

/**
 * Shown from the moment a file is taken until the import reports for the first time.
 */
const READING: ImportProgress = { text: 'Membaca file...', percent: 0 };

/** Takes in students from a spreadsheet. An import goes on when its panel is closed, and is there when it opens again. */
export function ImportPanel({ idSekolah, open, onClose }: ImportPanelProps) {
  // Null means that the field shows no bar. After an import with failures it stays at 100, until
  // the log is closed or another file is taken.
  const [progress, setProgress] = useState<ImportProgress | null>(null);
  const [isRunning, setRunning] = useState(false);
  const [log, setLog] = useState<string[]>([]);
  // Filled only by finish, and drawn beneath the log, so without log lines it isn't seen.
  const [changes, setChanges] = useState<readonly StudentChange[]>([]);
  const clear = () => {
    setProgress(null);
    setLog([]);
    setChanges([]);
  };

  // Only one import runs at a time: a second file is ignored, and so is an emptied choice. The
  // former run's log and changes are cleared first, so that they can't be taken for those of the
  // new file.
  async function take(file: File | null) {
    if (!file || isRunning) return;
    setRunning(true);
    clear();
    setProgress(READING);
    try {
      // The state setters are handed over as they are: an array given to onLog replaces the whole
      // log and isn't added to it.
      const listener = { onProgress: setProgress, onLog: setLog, onQuestion: askToChange };
      finish(await importStudentWorkbook(idSekolah, file, listener));
    } catch (error) {
      // A failed import leaves no half-filled log behind; the dialog alone tells what happened.
      clear();
      void dialogService.fire('Error Impor', messageOf(error), 'error');
    } finally {
      // Runs after success and failure alike, or the file field would stay disabled.
      setRunning(false);
    }
  }

  // With 40 written, 2 refused, 1 doubled and 0 unread the sum is 3, so the panel stays open and
  // says "Berhasil: 40, Gagal: 2 (Ganda: 1 diabaikan)". Only a sum of 0 leads on to closing. The
  // changes named here are those of the result, not the state above.
  function finish({ written, refused, doubled, unread, changes }: ImportResult) {
    if (refused + doubled + unread > 0) {
      const text = `Selesai. Berhasil: ${written ?? 0}, Gagal: ${refused} (Ganda: ${doubled} diabaikan)`;
      setChanges(changes);
      return setProgress({ text, percent: 100 });
    }
    clear();
    onClose();
    // Null is not the same as 0 here: it stands for a file that holds nothing different from what
    // is stored, and gets its own message.
    if (written === null) {
      const text =
        'Seluruh data di Excel persis sama dengan data di sistem. Tidak ada pembaruan yang diperlukan.';
      void dialogService.fire('Info', text, 'info');
      return;
    }
    void dialogService.fire({
      title: 'Berhasil',
      icon: 'success',
      width: changes.length > 0 ? 600 : undefined,
      html: (
        <>
          <p>{written} data siswa berhasil diproses!</p>
          <Changes changes={changes} />
        </>
      ),
    });
  }

  return (
    <Panel open={open} onClose={onClose} title="Impor Data Massal">
      <div className="space-y-4">
        <Notice tone="good">
          Pilih file berformat <b>.xlsx (Excel)</b>. Pastikan Anda telah menyesuaikan struktur kolom dengan
          template yang disediakan agar data terbaca rapi.
        </Notice>
        <FileField
          aria-label="Klik untuk memilih file Excel (.xlsx)"
          accept=".xlsx,.xls"
          value={null}
          onChange={take}
          disabled={isRunning}
          busy={
            progress && (
              <div className="py-2 text-sm">
                <Progress
                  label={progress.text}
                  value={progress.percent}
                  tone={isRunning ? 'accent' : 'attention'}
                />
              </div>
            )
          }
        />
        {log.length > 0 && (
          <>
            <ul
              aria-label="Catatan impor"
              className="max-h-60 space-y-1.5 overflow-y-auto rounded-control border border-line bg-sunken p-3 text-sm"
            >
              {log.map(line => (
                <li key={line} className="break-words">
                  {line}
                </li>
              ))}
            </ul>
            <Changes changes={changes} />
            {!isRunning && <Button onClick={clear}>Tutup Log & Selesai</Button>}
          </>
        )}
      </div>
    </Panel>
  );
}

/** Past these a list is no longer read but only makes the dialog slow. */
const MOST_CHANGES = 200;

/**
 * The counts name all changed students, but the list ends at MOST_CHANGES: of 250 students 200 are
 * listed, followed by a line saying there are more. Each field shows the old value struck through,
 * then the new one.
 */
function Changes({ changes }: { changes: readonly StudentChange[] }) {
  if (changes.length === 0) return null;
  return (
    <div className="text-sm">
      <p>Terdapat {changes.length} data siswa lama yang mengalami perubahan (auto-update).</p>
      <section className="mt-3 max-h-72 overflow-y-auto rounded-control border border-line p-3 text-left">
        <h3 className="text-ink text-sm">Detail Perubahan Data ({changes.length} Siswa)</h3>
        <ul className="mt-2 space-y-2.5">
          {changes.slice(0, MOST_CHANGES).map(({ student, change }) => (
            <li key={student.nis}>
              <b className="text-ink">
                {student.nama} (NIS: {student.nis})
              </b>
              {(Object.keys(change) as (keyof typeof change & keyof typeof student)[]).map(field => (
                <span key={field} className="block break-words">
                  {field.toUpperCase().replaceAll('_', ' ')}: <s>{student[field] || '-'}</s> ➔{' '}
                  <span className="text-ink">{change[field]}</span>
                </span>
              ))}
            </li>
          ))}
        </ul>
        {changes.length > MOST_CHANGES && <p className="mt-2">dan lainnya.</p>}
      </section>
    </div>
  );
}

/**
 * Keyed by the type of question, so a new kind of question doesn't compile until it has its words.
 */
const QUESTIONS: Record<ImportQuestion, { title: string; text: string; confirmButtonText: string }> = {
  renamed: {
    title: 'Ganti Nama Siswa?',
    text: 'NIS berikut sudah dimiliki siswa dengan nama lain. Bila orangnya berbeda, pilih "Lewati" lalu betulkan NIS di file.',
    confirmButtonText: 'Orangnya Sama, Ganti Nama',
  },
  returning: {
    title: 'Aktifkan Kembali?',
    text: 'Siswa berikut sudah keluar atau lulus. Bila diperbarui, mereka kembali menjadi siswa aktif.',
    confirmButtonText: 'Aktifkan Kembali',
  },
};

/**
 * One answer holds for the whole group, which is why the cancel button names all of them: for 250
 * students 200 are listed, "dan 50 lainnya" follows, and the button reads "Lewati 250 Siswa".
 */
async function askToChange(question: ImportQuestion, changes: readonly StudentChange[]): Promise<boolean> {
  // The text is taken out because it goes into the html above the list of names; the title and the
  // button's words are passed on unchanged.
  const { text, ...words } = QUESTIONS[question];
  const { isConfirmed } = await dialogService.fire({
    ...words,
    icon: 'warning',
    html: (
      <>
        <p>{text}</p>
        <ul className="mt-3 max-h-60 overflow-y-auto text-left">
          {changes.slice(0, MOST_CHANGES).map(({ student: { nis, nama, status }, change }) => (
            <li key={nis} className="break-words">
              {nis}: {nama} {question === 'renamed' ? <>➔ {change.nama}</> : `(${status})`}
            </li>
          ))}
        </ul>
        {changes.length > MOST_CHANGES && <p>dan {changes.length - MOST_CHANGES} lainnya.</p>}
      </>
    ),
    showCancelButton: true,
    cancelButtonText: `Lewati ${changes.length} Siswa`,
  });
  return isConfirmed;
}
