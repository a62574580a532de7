/*
 * Edits the school's static QRIS payload, typed in or read from a picture, along with the switch,
 * the unique code and the time limit. The outer card reads the stored row and hands it to the
 * form, which checks the payload on each render and can preview a dynamic code made from it. A
 * save reads the row again, compares, sends the changes to the `qris-mandiri` function and has the
 * query reloaded, which starts the form anew when the row has changed.
 */
import { queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { ImageUp, QrCode as QrIcon } from 'lucide-react';
import { useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { callFunction } from '@/core/backend/functions';
import { rowsOf } from '@/core/backend/paged';
import { askBeforeReplacing } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { messageOf } from '@/core/lib/text';
import { readCodeOnPhoto } from '@/core/scanner/codeReader';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Notice } from '@/ui/Notice';
import { QrCode } from '@/ui/QrCode';
import { Switch } from '@/ui/Switch';
import { TextArea } from '@/ui/TextArea';
import { useUnsaved } from '@/ui/unsaved';
import { buildDynamicQris, type ParsedQris, parseQrisPayload } from '../payments/rules/qris';
import { formatRupiah } from '../shared/keuanganUtils';
import { useFresh } from './useFresh';

type QrisMandiriSettings = Database['public']['Tables']['qris_mandiri_settings']['Row'];

/**
 * Gives null when the school has no row yet, because a query function may not return undefined.
 * The save uses it too, to see the row as it is at that moment.
 */
const readSettings = async (idSekolah: string): Promise<QrisMandiriSettings | null> =>
  rowsOf(await supabase.from('qris_mandiri_settings').select('*').eq('id_sekolah', idSekolah))[0] ?? null;

/**
 * The save invalidates this key by writing it out again, so both places must stay the same.
 */
const qrisSettings = (idSekolah: string) =>
  queryOptions({
    queryKey: ['qris-mandiri-config', idSekolah],
    queryFn: () => readSettings(idSekolah),
    staleTime: 0,
    // What is being edited must not change below the hands.
    refetchOnReconnect: false,
  });

/** The school's own QRIS code, from which parents get one for each bill. */
export function QrisMandiriSettingsCard({ idSekolah }: { idSekolah: string }) {
  // The row's JSON text is the key of `QrisForm`. A row with other content therefore mounts a new
  // form with fresh state, while a reading that brings the same content leaves the form and what
  // was typed in it alone.
  const stored = useFresh(useQuery(qrisSettings(idSekolah)));
  return (
    <AsyncView
      query={stored}
      errorTitle="Pengaturan QRIS belum bisa dimuat"
      loading={<p className="py-10 text-center text-muted text-sm">Memuat konfigurasi QRIS Mandiri...</p>}
      isEmpty={() => false}
    >
      {row => <QrisForm key={JSON.stringify(row)} idSekolah={idSekolah} stored={row} />}
    </AsyncView>
  );
}

const EXPIRIES = [
  { value: '60', label: '60 Menit (1 Jam)' },
  { value: '120', label: '120 Menit (2 Jam — Disarankan)' },
  { value: '240', label: '240 Menit (4 Jam)' },
  { value: '1440', label: '24 Jam (1 Hari)' },
];
const USUAL_EXPIRY = 120;
/**
 * The second amount is the first with a three-digit code added: 150,000 + 247 = 150,247.
 */
const SAMPLE = { plain: 150_000, unique: 150_247 };

/** The merchant behind a payload, or what is wrong with it; neither while there is none. */
function check(payload: string): { merchant?: ParsedQris; problem?: string } {
  // An empty field is no mistake yet, so it shows neither a merchant nor an error.
  if (!payload.trim()) return {};
  try {
    return { merchant: parseQrisPayload(payload) };
  } catch (error) {
    // The parser reports a bad payload by throwing; here that becomes a text for the field, as an
    // exception during rendering would take the form down.
    return { problem: messageOf(error) || 'Format QRIS tidak valid' };
  }
}

const UNREADABLE =
  'Pastikan gambar QRIS jelas, tidak terpotong, dan berformat PNG/JPG. Anda juga dapat menempel string QRIS secara manual.';

function QrisForm({ idSekolah, stored }: { idSekolah: string; stored: QrisMandiriSettings | null }) {
  const [isActive, setActive] = useState(stored?.is_active ?? false);
  const [payload, setPayload] = useState(stored?.static_payload ?? '');
  const [useUniqueCode, setUseUniqueCode] = useState(stored?.use_unique_code ?? true);
  // Kept as text because the dropdown's values are texts, and turned back into a number on saving.
  // `||` lets a stored 0 fall back to 120 as well, which `??` would not.
  const [expiry, setExpiry] = useState(String(stored?.expiry_minutes || USUAL_EXPIRY));
  // All four inputs in one text, so a single comparison finds any difference. Switching on and off
  // again gives the first text back, and the form no longer counts as changed.
  const entered = JSON.stringify([isActive, payload, useUniqueCode, expiry]);
  // State without a setter keeps the value of the first render for as long as this form is
  // mounted.
  const [opened] = useState(entered);
  useUnsaved(entered !== opened);
  const [isReading, setReading] = useState(false);
  const [isPreviewed, setPreviewed] = useState(false);
  const chooser = useRef<HTMLInputElement>(null);
  const client = useQueryClient();
  // Worked out on each render and not stored, so merchant and error can't lag behind the payload.
  const { merchant, problem } = check(payload);

  async function read(file: File | undefined) {
    // There is no file when the choice was cancelled.
    if (!file) return;
    setReading(true);
    try {
      const text = await readCodeOnPhoto(file);
      // Caught just below, so a picture without a readable code ends in the same message as a
      // failed reading.
      if (!text) throw new Error(UNREADABLE);
      // Parsed before the field is filled: a code that isn't valid QRIS throws here, and the
      // payload entered so far stays.
      const { raw, merchantName, merchantCity } = parseQrisPayload(text);
      setPayload(raw);
      dialogService.toast('QRIS Statis Terbaca!', 'success', `Merchant: ${merchantName} (${merchantCity})`);
    } catch (error) {
      void dialogService.fire('Gagal Membaca Gambar QRIS', messageOf(error) || UNREADABLE, 'error');
    } finally {
      // Runs after success and failure alike; otherwise a failed reading would leave the upload
      // button busy.
      setReading(false);
    }
  }

  const save = useMutation({
    mutationFn: async () => {
      // Only an active configuration needs a valid payload, so an inactive one can be saved empty
      // or unfinished. `problem` is undefined for an empty field, and the other text is used then.
      if (isActive && !merchant)
        throw new Error(problem ?? 'Upload atau tempel QRIS Statis yang valid terlebih dahulu');
      const config = {
        is_active: isActive,
        static_payload: payload.trim(),
        use_unique_code: useUniqueCode,
        expiry_minutes: Number(expiry),
      };
      // Without a stored row the comparison is made with an empty object, as there are no earlier
      // values.
      const change = changedFields(stored ?? {}, config);
      // Read afresh, because the row may have changed since the form was opened. With no stored
      // row this is null and the question is skipped.
      const now = stored && (await readSettings(idSekolah));
      // Has to come before the call to the server: if it rejects, the mutation ends here and
      // nothing is sent.
      if (now) await askBeforeReplacing(now, stored, change);
      const { ok, error } = await callFunction('qris-mandiri', {
        action: 'save_config',
        idSekolah,
        isActive: change.is_active,
        staticPayload: change.static_payload,
        useUniqueCode: change.use_unique_code,
        expiryMinutes: change.expiry_minutes,
      });
      if (!ok) throw new Error(error || 'Gagal menyimpan pengaturan QRIS');
      // When the reloaded row differs, the form is mounted anew from it, and `entered` and
      // `opened` start out equal again.
      await client.invalidateQueries({ queryKey: ['qris-mandiri-config', idSekolah] });
    },
    networkMode: 'always',
    // Given to `useMutation` and not to `mutate`, so the toast still appears when the reload has
    // already replaced this form; callbacks passed to `mutate` are dropped once the component is
    // gone.
    onSuccess: () =>
      dialogService.toast(
        'QRIS Mandiri Tersimpan',
        'success',
        isActive
          ? 'QRIS Dinamis Mandiri kini aktif di Portal Orang Tua.'
          : 'Pengaturan QRIS Mandiri berhasil diperbarui.',
      ),
    onError: error =>
      void dialogService.fire('Gagal Menyimpan', messageOf(error) || 'Terjadi kesalahan', 'error'),
  });

  // The preview is drawn only while there is a merchant, so the dynamic code is built from a
  // payload that could be parsed.
  const sample = useUniqueCode ? SAMPLE.unique : SAMPLE.plain;
  // A stored limit outside the list is added as an option of its own. A value of 90, for example,
  // gives a fifth entry, '90 Menit'; without it the dropdown would have no option for its value.
  const expiries = EXPIRIES.some(({ value }) => value === expiry)
    ? EXPIRIES
    : [...EXPIRIES, { value: expiry, label: `${expiry} Menit` }];
  // The badge in the title follows the stored row and not the switch, so it changes only after a
  // save.
  return (
    <Card
      title={
        <>
          QRIS Dinamis Mandiri <Badge tone="accent">Tanpa Midtrans • 0% Fee Gateway</Badge>{' '}
          {stored?.is_active && <Badge tone="good">Aktif</Badge>}
        </>
      }
      note="Ubah QRIS statis rekening sekolah menjadi QRIS dinamis berkode unik otomatis di Portal Orang Tua."
    >
      <div className="grid gap-4 lg:grid-cols-2 lg:gap-6">
        <div className="grid content-start gap-3">
          <TextArea
            label="QRIS Statis Rekening Sekolah (EMVCo)"
            placeholder="Upload foto QRIS statis sekolah atau tempel string EMVCo (diawali 000201010211...)"
            spellCheck={false}
            value={payload}
            onChange={setPayload}
            error={problem}
            className="[&_textarea]:break-all [&_textarea]:font-mono"
          />
          {merchant && (
            <Notice tone="good" title={`QRIS Valid: ${merchant.merchantName}`}>
              • {merchant.merchantCity}
              {merchant.nmid && <span className="block tabular-nums">NMID: {merchant.nmid}</span>}
            </Notice>
          )}
          <div className="flex flex-wrap gap-2">
            <Button icon={ImageUp} busy={isReading} onClick={() => chooser.current?.click()}>
              {isReading ? 'Membaca QR...' : 'Upload Gambar QRIS'}
            </Button>
            {merchant && (
              <Button icon={QrIcon} aria-expanded={isPreviewed} onClick={() => setPreviewed(!isPreviewed)}>
                {isPreviewed ? 'Tutup Preview' : 'Tes QR Dinamis'}
              </Button>
            )}
            <input
              ref={chooser}
              type="file"
              hidden
              aria-label="Gambar QRIS"
              accept="image/png,image/jpeg,image/webp"
              onChange={({ currentTarget }) => {
                // The file has to be taken out before the input is emptied, since emptying it
                // clears its list of files. The reading goes on with the file it was given.
                void read(currentTarget.files?.[0]);
                // Emptied, so that the same file can be chosen again.
                currentTarget.value = '';
              }}
            />
          </div>
          {merchant && isPreviewed && (
            <div className="flex items-center gap-4 rounded-card bg-sunken p-3 text-sm">
              <QrCode
                text={buildDynamicQris(payload, sample)}
                label="Preview QRIS Dinamis"
                margin={2}
                className="size-36 shrink-0 rounded-control"
              />
              <div className="min-w-0">
                <Badge tone="accent">Simulasi QRIS Dinamis</Badge>
                <p className="mt-1 font-semibold">{merchant.merchantName}</p>
                <p>Nominal terkunci: {formatRupiah(sample)}</p>
                <p className="mt-1 text-muted text-xs">
                  Coba scan QR di samping pakai m-Banking / DANA / GoPay Anda (tidak perlu lanjut bayar) untuk
                  memastikan nominal otomatis terkunci.
                </p>
              </div>
            </div>
          )}
        </div>
        <div className="grid content-start gap-3">
          <Switch label={isActive ? 'Aktif' : 'Nonaktif'} checked={isActive} onChange={setActive} />
          <Switch
            label="Kode Unik 3 Digit (Rp 101–999)"
            hint="Anti-bentrok otomatis. Saat disetujui, kode unik masuk ke pos Pemasukan Luar (Kode Unik / Infaq Administrasi) agar BKU 100% klop mutasi bank."
            checked={useUniqueCode}
            onChange={setUseUniqueCode}
          />
          <CustomDropdown
            label="Batas Waktu Bayar Tagihan"
            options={expiries}
            value={expiry}
            onChange={setExpiry}
          />
          <p className="text-muted text-sm">
            Verifikasi pembayaran masuk dilakukan 1 klik oleh Bendahara di tab Kasir Utama → Verifikasi QRIS.
          </p>
          <Button
            variant="primary"
            busy={save.isPending}
            onClick={() => save.mutate()}
            className="justify-self-start"
          >
            {save.isPending ? 'Menyimpan...' : 'Simpan QRIS Mandiri'}
          </Button>
        </div>
      </div>
    </Card>
  );
}
