/*
 * Manages the files that letters are made from: one slot for each built-in kind, plus any number
 * of custom templates under keys of their own. Uploads and deletions run through `work`, which
 * marks the key as busy, reports the outcome and tells its caller whether it succeeded. A stored
 * .docx is then scanned for codes that cannot become inputs, which leads to a warning but does not
 * undo the upload. The list itself comes from the `templates` prop and is not changed here.
 */
import { Download, Trash2, Upload } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import { Disclosure } from '@/ui/Disclosure';
import { IconButton } from '@/ui/IconButton';
import { Panel } from '@/ui/Panel';
import { TextField } from '@/ui/TextField';
import { LETTER_KINDS } from './letterKinds';
import type { LetterTemplateRef, TemplateIndex } from './letterSettings';
import { addTemplate, deleteTemplate, readTemplateBytes } from './mutations';

interface TemplateBankProps {
  idSekolah: string;
  templates: TemplateIndex;
  isOpen: boolean;
  onClose: () => void;
}

/**
 * 2,097,152 bytes. The comparison is `>`, so a file of exactly this size is still accepted.
 */
const LARGEST = 2 * 1024 * 1024;

/**
 * Shown as text in the instructions and not used for filling. A code renamed where letters are
 * filled has to be renamed here by hand.
 */
const CODES = [
  ['Ket. Aktif Siswa', '{nomor_surat}, {tanggal}, {nama}, {nis}, {kelas}, {kepentingan}'],
  [
    'Tugas Pendidik',
    '{nomor_surat}, {tanggal_surat}, {nama}, {nip}, {golongan}, {jabatan}, {kegiatan}, {tempat}, {tanggal_kegiatan}',
  ],
  ['Mutasi Siswa', '{nomor_surat}, {tanggal}, {nama}, {nis}, {kelas}, {sekolah_tujuan}, {alasan_pindah}'],
];

/**
 * The prefix is the only thing that tells a school's own templates from the built-in ones, here
 * and on the letters page. `uploadCustomTemplate` makes its keys with it, so the two must change
 * together.
 */
export const isCustom = (key: string) => key.startsWith('custom_');

/**
 * Catches its own failures, because the button that calls it does nothing with the promise.
 */
async function download(template: LetterTemplateRef): Promise<void> {
  try {
    await hybridDownloadBlob(
      new Blob([await readTemplateBytes(template)], { type: template.type }),
      template.name,
      [],
    );
  } catch (error) {
    console.error('Gagal mengunduh template:', error);
    void dialogService.fire('Gagal', 'Tidak dapat mengunduh file template.', 'error');
  }
}

/**
 * Has three outcomes: no faulty codes returns silently, faulty ones are listed in the warning, and
 * a file that cannot be parsed gets the other text.
 */
async function checkCodes(file: File): Promise<void> {
  const { misspeltCodes } = await import('./wordTemplate');
  const bytes = await file.arrayBuffer();
  // Stands as the message unless parsing succeeds: a throw in `misspeltCodes` skips the assignment
  // below and leaves this one in place.
  let text = 'File ini tidak terbaca sebagai dokumen Word. Simpan ulang sebagai .docx, lalu unggah lagi.';
  try {
    const codes = misspeltCodes(bytes);
    if (codes.length === 0) return;
    text = `${codes.join(', ')} tidak menjadi isian. Tulis kode dengan huruf, angka, dan garis bawah saja, misalnya {nama_orang_tua}, lalu unggah lagi.`;
  } catch (error) {
    console.warn('Template tidak terbaca:', error);
  }
  void dialogService.fire('Periksa Template', text, 'warning');
}

/** The files that letters are made from. */
export function TemplateBank({ idSekolah, templates, isOpen, onClose }: TemplateBankProps) {
  const [name, setName] = useState('');
  /** The key that is being worked on. */
  const [busy, setBusy] = useState<string | null>(null);

  // Turns a failing task into a dialog and false, so callers test the result and need no `try` of
  // their own. `done` is the success text, `title` the heading for a failure.
  async function work(key: string, title: string, task: () => Promise<void>, done: string): Promise<boolean> {
    setBusy(key);
    try {
      await task();
      dialogService.toast('Berhasil!', 'success', done);
      return true;
    } catch (error) {
      void dialogService.fire(title, messageOf(error) || 'Gagal mengunggah template ke server.', 'error');
      return false;
    } finally {
      // In `finally`, so the button stops showing as busy after a failure too.
      setBusy(null);
    }
  }

  // Serves custom uploads as well, which pass their own key and title; for a built-in slot the
  // title falls back to the file's name. The size is tested first, so a file that is too large is
  // refused without a request.
  const uploadBuiltInTemplate = async (key: string, file: File, title = file.name) => {
    if (file.size > LARGEST) {
      void dialogService.fire('Error', 'File terlalu besar. Maksimal 2MB', 'error');
      return false;
    }
    const done = `Template ${title} berhasil diunggah ke Cloud!`;
    const isStored = await work(key, 'Gagal Upload', () => addTemplate(idSekolah, key, file, title), done);
    // Runs after storing, and goes by the file name in either case: `SURAT.DOCX` is checked,
    // `contoh.pdf` is not. The result stays true whatever the check says.
    if (isStored && /\.docx$/i.test(file.name)) await checkCodes(file);
    return isStored;
  };

  async function uploadCustomTemplate(file: File) {
    const title = name.trim();
    if (!title) {
      void dialogService.fire(
        'Peringatan',
        'Silakan masukkan nama template custom terlebih dahulu',
        'warning',
      );
      return;
    }
    // The time in milliseconds gives each upload a new key, such as `custom_1700000000000`, so a
    // second template with the same name is added beside the first. The typed name is cleared only
    // after success, which keeps it for another try.
    if (await uploadBuiltInTemplate(`custom_${Date.now()}`, file, title)) setName('');
  }

  // Shared by built-in and custom rows. Only deletion goes through `work`, so downloading does not
  // mark the row as busy.
  const actionsOf = (key: string, template: LetterTemplateRef) => (
    <>
      <IconButton icon={Download} label="Download" onClick={() => download(template)} />
      <IconButton
        icon={Trash2}
        label={`Hapus template ${template.name}`}
        variant="danger"
        busy={busy === key}
        onClick={() =>
          work(key, 'Gagal', () => deleteTemplate(idSekolah, key, template), 'Template berhasil dihapus.')
        }
      />
    </>
  );

  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      title="Bank Template Surat"
      note="Unggah contoh referensi file Word/PDF untuk masing-masing surat."
      size="lg"
    >
      <Disclosure title="Petunjuk Penggunaan Template (DOCX)" className="mb-4">
        <p className="text-sm">
          Buatlah desain surat menggunakan <b>Microsoft Word</b>, lalu sisipkan kode-kode berikut di dalam
          teks. Sistem akan otomatis mengubah kode tersebut menjadi data yang diinputkan:
        </p>
        <dl className="mt-3 space-y-2 text-sm">
          {CODES.map(([title, codes]) => (
            <div key={title}>
              <dt className="font-medium">{title}</dt>
              <dd className="text-muted">{codes}</dd>
            </div>
          ))}
        </dl>
      </Disclosure>
      <ul className="divide-y divide-line rounded-card border border-line">
        {LETTER_KINDS.map(({ key, slot }) => {
          // A filled slot offers download and deletion but no upload, so replacing a built-in
          // template means deleting it first.
          const template = templates[key];
          return (
            <Slot key={key} title={slot} note={template ? `Tersedia: ${template.name}` : 'Belum ada file.'}>
              {template ? (
                actionsOf(key, template)
              ) : (
                <FileButton
                  label="Unggah File"
                  accept=".pdf,.doc,.docx,.png,.jpg,.jpeg"
                  busy={busy === key}
                  onFile={file => uploadBuiltInTemplate(key, file)}
                />
              )}
            </Slot>
          );
        })}
        {Object.entries(templates)
          .filter(([key]) => isCustom(key))
          .map(([key, template]) => (
            <Slot key={key} title={template.name} note="Custom Template">
              {actionsOf(key, template)}
            </Slot>
          ))}
      </ul>
      <section className="mt-4 rounded-card border border-line p-4">
        <h3 className="font-semibold text-sm">Tambah Template Custom</h3>
        <p className="mt-0.5 text-muted text-sm">
          Unggah file DOCX dengan format parameter {'{nama_variabel}'}. Sistem akan mendeteksinya sebagai form
          input otomatis.
        </p>
        <div className="mt-3 flex flex-wrap gap-2">
          <TextField
            aria-label="Nama surat"
            placeholder="Nama Surat (Cth: Surat Undangan)"
            value={name}
            onChange={setName}
            className="min-w-48 flex-1"
          />
          <FileButton
            label="Pilih DOCX"
            accept=".docx"
            busy={Boolean(busy && isCustom(busy) && !templates[busy])}
            onFile={uploadCustomTemplate}
          />
        </div>
      </section>
    </Panel>
  );
}

/**
 * The text takes the free width and the buttons wrap below it when less than its basis is left.
 */
const Slot = ({ title, note, children }: { title: string; note: string; children: ReactNode }) => (
  <li className="flex min-h-14 flex-wrap items-center justify-end gap-2 py-2 pr-2 pl-4 text-sm">
    <span className="min-w-0 flex-1 basis-32">
      <span className="line-clamp-2 font-medium">{title}</span>
      <span className="block truncate text-muted">{note}</span>
    </span>
    {children}
  </li>
);

interface FileButtonProps {
  label: string;
  accept: string;
  /**
   * For custom uploads this is true only while the busy key is a `custom_` one that `templates`
   * lacks. A deletion works on a key that is already listed, so it spins the button in its own row
   * and not this one.
   */
  busy: boolean;
  /**
   * The result is ignored, so an async handler fits, but it has to report its own failures.
   */
  onFile: (file: File) => unknown;
}

/** Chooses a file and works on it at once. */
function FileButton({ label, accept, busy, onFile }: FileButtonProps) {
  // The real file input is hidden; the styled button opens its chooser by clicking it through this
  // ref.
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button icon={Upload} busy={busy} onClick={() => chooser.current?.click()}>
        {label}
      </Button>
      <input
        ref={chooser}
        type="file"
        hidden
        accept={accept}
        aria-label={label}
        onChange={({ currentTarget }) => {
          // An empty selection gives undefined and is passed over. The `File` is taken out before
          // the input is emptied and stays readable afterwards, so the upload can go on while the
          // field is already blank.
          const [file] = currentTarget.files ?? [];
          if (file) onFile(file);
          // Emptied, so that the same file can be chosen again.
          currentTarget.value = '';
        }}
      />
    </>
  );
}
