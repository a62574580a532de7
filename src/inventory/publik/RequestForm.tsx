/*
 * Collects a loan request in four steps and sends it through the `ajukan_pinjaman_publik` database
 * function. Everything typed lives in one `form` object, apart from the signature, and `change`
 * merges edits into it. On submit, `send` guards against a second run and reports failures, while
 * `submitPublicLoanRequest` finds the asset, checks the form against its stock and makes the call.
 * Success is told to the parent through `onSent`; after a failure the entries stay.
 */
import { Send } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { supabase } from '@/core/backend/client';
import { failureOf } from '@/core/backend/paged';
import { messageOf } from '@/core/lib/text';
import { randomUuid } from '@/core/lib/uuid';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { DateField } from '@/ui/DateField';
import { SignaturePad } from '@/ui/SignaturePad';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { findScannedAsset } from '../assets/assetCode';
import { LoanItemField } from '../peminjaman/LoanItemField';
import { useLendable } from '../peminjaman/lendable';
import { emptyLoan, loanProblem } from '../peminjaman/loanForm';
import { Step } from './Step';

/**
 * The values are what is sent as the borrower's role; the labels are just for display.
 */
const ROLES = [
  { value: 'siswa', label: 'Siswa' },
  { value: 'guru', label: 'Guru' },
  { value: 'staf', label: 'Staf / Pegawai' },
  { value: 'lainnya', label: 'Pihak Luar (Lainnya)' },
];

interface RequestFormProps {
  idSekolah: string;
  /** The code or id of the asset that the page's address names. */
  asked: string;
  /**
   * Called once the request has gone through without an error, and expected to take this form off
   * the screen.
   */
  onSent: () => void;
}

/** Keeps all that was typed until the request has arrived. */
export function RequestForm({ idSekolah, asked, onSent }: RequestFormProps) {
  const { assets, send: sendRequest } = useLendable(idSekolah);
  // The initial values are built once, so a later change of `asked` does not overwrite what was
  // chosen. `asked` may be a code instead of an id, which is why the asset is looked up again on
  // submit.
  const [form, setForm] = useState(() => ({ ...emptyLoan(), id_aset: asked, no_wa: '' }));
  const [signature, setSignature] = useState<string | null>(null);
  const [isSending, setSending] = useState(false);
  // Merges into the latest state rather than the rendered one, so two edits made before the next
  // render both survive.
  const change = (part: Partial<typeof form>) => setForm(current => ({ ...current, ...part }));
  // Decides whether the button is enabled: an asset, a name and a purpose, the latter two not just
  // spaces. The fuller check by `loanProblem` waits until submit.
  const isReady = form.id_aset && form.nama_peminjam.trim() && form.keperluan.trim();

  async function submitPublicLoanRequest() {
    // Turns the chosen code or id into the asset itself, so that the call below passes its real
    // id. While the assets are not loaded, the search runs over an empty list.
    const asset = findScannedAsset(form.id_aset, assets.data ?? []);
    // An asset that was not found counts as having no stock.
    const problem = loanProblem(form, asset?.stok_tersedia ?? 0);
    // Nothing is sent without an asset, and the second test also tells TypeScript that `asset` is
    // defined from here on.
    if (problem || !asset) throw new Error(problem ?? '');
    await sendRequest(asset, async () => {
      const reply = await supabase.rpc('ajukan_pinjaman_publik', {
        p_id_sekolah: idSekolah,
        p_id_aset: asset.id,
        p_jumlah: form.jumlah ?? 0,
        p_nama_peminjam: form.nama_peminjam,
        p_id_peminjam: form.id_peminjam,
        p_role_peminjam: form.role_peminjam,
        p_keperluan: form.keperluan,
        p_no_wa: form.no_wa,
        p_tanggal_pinjam: form.tanggal_pinjam,
        p_tanggal_kembali_rencana: form.tanggal_kembali_rencana,
        p_tanda_tangan: signature ?? '',
      });
      // Supabase hands back a database error in the reply instead of throwing it. Without this
      // line a refused request would be shown as sent.
      if (reply.error) throw failureOf(reply);
    });
  }

  async function send() {
    if (isSending || !isReady) return;
    setSending(true);
    try {
      await submitPublicLoanRequest();
      onSent();
    } catch (error) {
      // An error without words of its own gets a general sentence instead of an empty dialog.
      const reason = messageOf(error) || 'Terjadi kesalahan jaringan';
      void dialogService.fire('Gagal Mengajukan', reason, 'error');
      // Reset on failure alone: after a success the button stays busy until the parent has
      // replaced the form, so the same request can't be sent twice.
      setSending(false);
    }
    // Whatever came of it, somebody may hold other units now.
    void assets.refetch();
  }

  // `noValidate` turns off the browser's own checks, leaving the messages to this code. Picking an
  // asset sets the amount back to 1, since the old one belonged to another stock, while clearing
  // the choice leaves the amount alone. The borrower's id is made at the first edit of the name
  // and kept through later edits.
  return (
    <form
      noValidate
      className="space-y-4"
      onSubmit={event => {
        event.preventDefault();
        void send();
      }}
    >
      <Step number={1} title="Pilih Barang">
        <LoanItemField
          assets={assets}
          value={form.id_aset}
          onChange={id_aset => change(id_aset ? { id_aset, jumlah: 1 } : { id_aset })}
          jumlah={form.jumlah}
          onJumlah={jumlah => change({ jumlah })}
          placeholder="Ketik nama atau kode barang..."
          left="Stok tersedia"
          nothing="Barang tidak ditemukan atau stok habis."
        />
      </Step>
      <Step number={2} title="Identitas Peminjam">
        <CustomDropdown
          label="Status / Peran"
          required
          options={ROLES}
          value={form.role_peminjam}
          onChange={role_peminjam => change({ role_peminjam })}
        />
        <TextField
          label="Nama Lengkap"
          required
          autoComplete="name"
          maxLength={200}
          placeholder="Masukkan nama Anda"
          value={form.nama_peminjam}
          onChange={nama_peminjam =>
            change({ nama_peminjam, id_peminjam: form.id_peminjam || `public-${Date.now()}-${randomUuid()}` })
          }
        />
        <TextArea
          label="Keperluan"
          required
          maxLength={2000}
          placeholder="Jelaskan keperluan meminjam barang ini..."
          value={form.keperluan}
          onChange={keperluan => change({ keperluan })}
        />
        <TextField
          label="Nomor WhatsApp"
          required
          type="tel"
          autoComplete="tel"
          maxLength={100}
          placeholder="08xxxxxxxxxx"
          hint="Untuk notifikasi status persetujuan via WhatsApp."
          value={form.no_wa}
          onChange={no_wa => change({ no_wa })}
        />
      </Step>
      <Step number={3} title="Jadwal Peminjaman">
        <div className="grid gap-4 sm:grid-cols-2">
          <DateField
            label="Tanggal Mulai Pinjam"
            required
            value={form.tanggal_pinjam}
            onChange={tanggal_pinjam => change({ tanggal_pinjam })}
          />
          <DateField
            label="Rencana Dikembalikan"
            required
            min={form.tanggal_pinjam}
            value={form.tanggal_kembali_rencana}
            onChange={tanggal_kembali_rencana => change({ tanggal_kembali_rencana })}
          />
        </div>
      </Step>
      <Step
        number={4}
        title="Tanda Tangan Digital"
        note="Gunakan jari (HP) atau mouse (desktop) di area kotak putih berikut."
      >
        <SignaturePad wipe="Bersihkan" onChange={setSignature} />
      </Step>
      <Button type="submit" variant="primary" size="lg" wide icon={Send} busy={isSending} disabled={!isReady}>
        Ajukan Permohonan Peminjaman
      </Button>
    </form>
  );
}
