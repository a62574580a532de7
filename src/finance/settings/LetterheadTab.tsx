/*
 * Edits the three lines of `kop` and draws `LetterheadBlock` from the same value, so the preview
 * follows each keystroke before anything is saved. It keeps no state of its own: every change goes
 * up through `onChange` and comes back in `form`.
 */
import { FormSection } from '@/ui/FormSection';
import { Notice } from '@/ui/Notice';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { LetterheadBlock } from '../documents/LetterheadBlock';
import type { SettingsTabProps } from './PengaturanKeuanganModal';

/** The heading of receipts on this device, beside what it will look like. */
export function LetterheadTab({ form: { kop }, onChange }: SettingsTabProps) {
  // Gives a field its value and its handler. The whole `kop` is sent up, because the modal merges
  // only the top level: `{ kop: { baris1 } }` alone would lose `baris2` and `baris3`.
  const line = (key: 'baris1' | 'baris2' | 'baris3') => ({
    value: kop[key],
    onChange: (text: string) => onChange({ kop: { ...kop, [key]: text } }),
  });
  return (
    <div className="grid gap-6 lg:grid-cols-2 lg:items-start">
      <FormSection title="Pengaturan Kop Kuitansi" columns={1}>
        <TextField
          label="Baris 1 (Nama Yayasan/Dinas)"
          placeholder="YAYASAN PENDIDIKAN"
          {...line('baris1')}
        />
        <TextField label="Baris 2 (Nama Sekolah)" placeholder="NAMA SEKOLAH" {...line('baris2')} />
        <TextArea label="Baris 3 (Alamat & Kontak)" placeholder="Alamat Lengkap" {...line('baris3')} />
        <Notice title="Info:">
          Pengaturan ini hanya akan mengubah kop untuk pencetakan kuitansi pada Modul Keuangan (SPP dan
          Transaksi lainnya).
        </Notice>
      </FormSection>
      <div className="rounded-card border border-line bg-white p-4 text-black">
        <LetterheadBlock letterhead={kop} />
      </div>
    </div>
  );
}
