import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import { FileField } from '@/ui/FileField';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { Progress } from '@/ui/Progress';
import type { StudentChange } from './importRows';
import { type ImportProgress, type ImportResult, importStudents } from './importStudents';

interface ImportPanelProps {
  idSekolah: string;
  open: boolean;
  onClose: () => void;
}

const READING: ImportProgress = { text: 'Membaca file...', percent: 0 };

/** Takes in students from a spreadsheet. An import goes on when its panel is closed, and is there when it opens again. */
export function ImportPanel({ idSekolah, open, onClose }: ImportPanelProps) {
  const [progress, setProgress] = useState<ImportProgress | null>(null);
  const [isRunning, setRunning] = useState(false);
  const [log, setLog] = useState<string[]>([]);
  const clear = () => {
    setProgress(null);
    setLog([]);
  };

  async function take(file: File | null) {
    if (!file || isRunning) return;
    setRunning(true);
    setLog([]);
    setProgress(READING);
    try {
      finish(await importStudents(idSekolah, file, { onProgress: setProgress, onLog: setLog }));
    } catch (error) {
      clear();
      void dialogService.fire('Error Impor', messageOf(error), 'error');
    } finally {
      setRunning(false);
    }
  }

  function finish({ written, refused, doubled, changes }: ImportResult) {
    if (refused + doubled > 0) {
      const text = `Selesai. Berhasil: ${written ?? 0}, Gagal: ${refused} (Ganda: ${doubled} diabaikan)`;
      return setProgress({ text, percent: 100 });
    }
    clear();
    onClose();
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
      html: <Outcome written={written} changes={changes} />,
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
            {!isRunning && <Button onClick={clear}>Tutup Log & Selesai</Button>}
          </>
        )}
      </div>
    </Panel>
  );
}

/** Past these a list is no longer read but only makes the dialog slow. */
const MOST_CHANGES = 200;

function Outcome({ written, changes }: { written: number; changes: readonly StudentChange[] }) {
  return (
    <>
      <p>{written} data siswa berhasil diproses!</p>
      {changes.length > 0 && (
        <>
          <p>Terdapat {changes.length} data siswa lama yang mengalami perubahan (auto-update).</p>
          <section className="mt-3 max-h-72 overflow-y-auto rounded-control border border-line p-3 text-left">
            <h3 className="text-ink text-sm">Detail Perubahan Data ({changes.length} Siswa)</h3>
            <ul className="mt-2 space-y-2.5">
              {changes.slice(0, MOST_CHANGES).map(({ nis, nama, fields }) => (
                <li key={nis}>
                  <b className="text-ink">
                    {nama} (NIS: {nis})
                  </b>
                  {fields.map(({ name, before, after }) => (
                    <span key={name} className="block break-words">
                      {name}: <s>{before || '-'}</s> ➔ <span className="text-ink">{after || '-'}</span>
                    </span>
                  ))}
                </li>
              ))}
            </ul>
            {changes.length > MOST_CHANGES && <p className="mt-2">dan lainnya.</p>}
          </section>
        </>
      )}
    </>
  );
}
