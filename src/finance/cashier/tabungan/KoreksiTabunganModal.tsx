/*
 * Lets a member of staff correct the amount of one savings entry or delete the entry, with a
 * written reason either way. Both routes check the projected balance first and then go through
 * ask, which runs the change while its question is still open and calls onSuccess once it is done.
 * A correction reads the entry again before writing, because an earlier attempt may have reached
 * the database without an answer. An entry that paid bills can't be corrected, only deleted.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { DialogOptions } from '@/core/app/dialogStore';
import { FormPanel } from '@/core/app/FormPanel';
import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
import { rowsOf } from '@/core/backend/paged';
import { asSeen, deleteRow, updateRow } from '@/core/backend/writes';
import { AmountField } from '@/ui/AmountField';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { Facts } from '@/ui/Facts';
import { Notice } from '@/ui/Notice';
import { TextArea } from '@/ui/TextArea';
import { formatRupiah, reportFinanceError } from '../../shared/keuanganUtils';
import { isDeposit, paysBills } from '../history';
import { auditDay, entryMoment } from '../moments';
import { correctedNote, isReason, projectedBalance, SHORTEST_REASON } from './correction';
import type { SavingsBalance, SavingsLedgerEntry } from './queries';

interface KoreksiTabunganModalProps {
  idSekolah: string;
  namaPetugas: string;
  student: SavingsBalance;
  transaksi: SavingsLedgerEntry;
  onClose: () => void;
  /** After a correction or a void. */
  onSuccess: () => void;
}

const GONE = 'Transaksi tidak ditemukan. Muat ulang riwayat tabungan.';

/** Puts one savings entry right, or takes it out. The balance never falls below zero by it. */
export function KoreksiTabunganModal({
  idSekolah,
  namaPetugas,
  student,
  transaksi,
  onClose,
  onSuccess,
}: KoreksiTabunganModalProps) {
  const { saldo } = student;
  // Decides the title, and whether a void has to be checked against the balance.
  const isIn = isDeposit(transaksi);
  /** Its bills and the cash book hold the same amount: it can only be taken out. */
  const hasPaidBills = paysBills(transaksi.keterangan);
  // Null stands for an emptied field. It counts as 0 below, which keeps the save button disabled
  // until an amount is typed.
  const [typed, setTyped] = useState<number | null>(transaksi.nominal);
  const [alasan, setAlasan] = useState('');
  const nominal = typed ?? 0;
  // The balance as it would be if the entry held the new amount. With 100,000 saved, a deposit of
  // 80,000 corrected to 50,000 leaves 70,000.
  const projected = projectedBalance(saldo, transaksi, nominal);
  const difference = nominal - transaksi.nominal;
  // The school is part of the match along with the id, for reading, updating and deleting alike.
  const own = { id: transaksi.id, id_sekolah: idSekolah };
  // The entry as this panel displays it, the starting point for asSeen when the row is read again.
  const shown = { nominal: transaksi.nominal, keterangan: transaksi.keterangan };
  /** After a lost answer nobody knows what the entry says by now. */
  const [isUnsure, setUnsure] = useState(false);

  /** The question stays until its answer is carried out: correcting and taking out never run side by side. */
  async function ask(
    question: DialogOptions,
    change: () => Promise<unknown>,
    context: string,
    userMessage: string,
  ) {
    const answer = await dialogService.fire<string>({
      ...question,
      showCancelButton: true,
      // The change runs before the dialog closes. Undefined lets it close as confirmed and leaves
      // the typed text as the value, which handleVoidTransaksi needs; false keeps it open after an
      // error, so the user can try again or cancel.
      preConfirm: async () => {
        try {
          await change();
          return undefined;
        } catch (error) {
          // Only a network error leaves the outcome open. Any other error is a definite answer and
          // clears the doubt again.
          setUnsure(isNetworkError(error));
          reportFinanceError(context, error, { notifyUser: true, userMessage });
          return false;
        }
      },
    });
    // Runs for corrections and voids alike, before the caller goes on with its own message.
    if (answer.isConfirmed) onSuccess();
    return answer;
  }

  async function correct() {
    // Reads the entry at the moment of saving, not when the panel opened. If no row comes back,
    // the displayed values stand in, and updateRow has the GONE text for an entry that no longer
    // exists.
    const [now] = rowsOf(await supabase.from('log_tabungan').select('nominal,keterangan').match(own));
    const entry = asSeen('log_tabungan', own, shown, now ?? shown);
    // The entry already holds the wanted amount, as when an earlier try was written but its answer
    // got lost. Returning counts as success and avoids a second correction note for the same
    // change.
    if (entry.nominal === nominal) return;
    const note = { nominal, alasan, petugas: namaPetugas, tanggal: auditDay(new Date()) };
    // The note builds on the entry just read, so remarks already in keterangan are taken from the
    // database and not from the screen. Amount and note go out in one update: neither is stored
    // without the other.
    const keterangan = correctedNote({ entry, ...note });
    // Ties the update to the amount just read. If somebody changes it between the read and the
    // write, that change isn't overwritten.
    const onlyIf = { nominal: entry.nominal };
    await updateRow('log_tabungan', own, { nominal, keterangan }, { onlyIf, gone: GONE });
  }

  async function handleSimpanKoreksi() {
    // Shows the message without waiting for it and gives back undefined, so a refusal ends the
    // save with the same result as a cancelled question.
    const refuse = (title: string, text: string, icon: 'warning' | 'error' | 'info') =>
      void dialogService.fire(title, text, icon);
    // This check and the next two repeat the conditions that disable the save button, but say why.
    // The unchanged amount further down doesn't disable the button and is caught only here.
    if (nominal <= 0) return refuse('Perhatian', 'Nominal baru harus lebih dari Rp 0', 'warning');
    if (!isReason(alasan))
      return refuse(
        'Alasan Wajib Diisi',
        'Silakan masukkan alasan koreksi (minimal 5 karakter) untuk jejak audit.',
        'warning',
      );
    if (projected < 0)
      return refuse(
        'Operasi Ditolak',
        `Koreksi ini menyebabkan saldo siswa menjadi minus (${formatRupiah(projected)}). Dana mungkin sudah ditarik sebelumnya.`,
        'error',
      );
    // While the outcome of an earlier try is unknown, the old amount must be accepted. Suppose
    // 50,000 was changed to 80,000 and the answer got lost: the panel still shows 50,000, yet
    // going back to it may be a real change. The fresh read in correct decides.
    if (difference === 0 && !isUnsure)
      return refuse('Info', 'Nominal baru sama dengan nominal lama. Tidak ada perubahan.', 'info');

    const { isConfirmed } = await ask(
      {
        title: 'Konfirmasi Koreksi',
        icon: 'question',
        html: (
          <>
            <p>Apakah Anda yakin ingin mengubah nominal transaksi ini?</p>
            <Facts
              className="mt-3 text-left text-ink"
              facts={[
                ['Nominal Lama:', formatRupiah(transaksi.nominal)],
                ['Nominal Baru:', formatRupiah(nominal)],
                ['Proyeksi Saldo:', formatRupiah(projected)],
                ['Alasan:', alasan.trim()],
              ]}
            />
          </>
        ),
        confirmButtonText: 'Ya, Simpan Koreksi',
      },
      correct,
      'handleSimpanKoreksi',
      'Gagal memperbarui nominal tabungan',
    );
    if (!isConfirmed) return;
    // Only a saved correction returns a message to FormPanel; every other way out returns
    // undefined.
    return {
      title: 'Koreksi Berhasil Disimpan',
      text: `Nominal transaksi berhasil diubah menjadi ${formatRupiah(nominal)}.`,
      timer: 2000,
    };
  }

  async function handleVoidTransaksi() {
    // Taking an entry out equals correcting it to 0. With 30,000 left of a deposit of 50,000, the
    // projection is -20,000 and the void is refused.
    const left = projectedBalance(saldo, transaksi, 0);
    // Only deposits need this check, since removing a withdrawal puts money back and can't lower
    // the balance.
    if (isIn && left < 0) {
      void dialogService.fire(
        'Pembatalan Ditolak',
        `Tidak dapat membatalkan setoran ini karena saldo akhir siswa akan minus (${formatRupiah(left)}). Sebagian dana setoran telah ditarik.`,
        'error',
      );
      return;
    }
    // The deletion is given the displayed amount besides the id, so that it concerns the entry as
    // the user saw it.
    const { isConfirmed, value } = await ask(
      {
        title: 'Batalkan / Hapus Transaksi (Void)',
        icon: 'warning',
        danger: true,
        restsOn: [],
        text: hasPaidBills
          ? 'Uangnya kembali ke tabungan, dan tagihan yang dibayarnya terbuka lagi.'
          : undefined,
        input: 'textarea',
        inputLabel: 'Alasan Pembatalan Transaksi (Wajib)',
        inputPlaceholder: 'Contoh: Salah pilih nama siswa saat setor di kasir...',
        // Null accepts the text. The rule is the same isReason that guards corrections, so both
        // routes ask for equally long reasons.
        inputValidator: text =>
          isReason(text) ? null : 'Alasan pembatalan wajib diisi (minimal 5 karakter)!',
        confirmButtonText: 'Hapus & Batalkan Mutasi',
        cancelButtonText: 'Kembali',
      },
      () => deleteRow('log_tabungan', own, { nominal: transaksi.nominal }, GONE),
      'handleVoidTransaksi',
      'Gagal membatalkan transaksi tabungan',
    );
    // The validator has already refused an empty reason; testing value here also tells the
    // compiler that it is a string below.
    if (!isConfirmed || !value) return;
    onClose();
    // Log entry and toast use the amount from the props, which are still at hand although the row
    // is gone and the panel has been told to close.
    const amount = formatRupiah(transaksi.nominal);
    // The entry itself is kept by the database; why it went is known only here.
    void logActivity(
      'DELETE',
      'Tabungan',
      `Membatalkan ${transaksi.jenis} ${amount} milik ${student.nama} (${student.nis}). Alasan: ${value.trim()}`,
    );
    // Neither the log entry nor this toast is awaited, so the handler ends without waiting for
    // either.
    void dialogService.fire({
      toast: true,
      position: 'top-end',
      icon: 'success',
      title: 'Transaksi Dibatalkan',
      text: `Transaksi ${transaksi.jenis} senilai ${amount} telah dihapus dari buku tabungan.`,
      timer: 2200,
    });
  }

  // The disabled flag blocks saving only. The void button stays usable when the entry has paid
  // bills, as that is the one way left to undo it. An amount of 0 is handed to the field as null,
  // so the placeholder shows instead.
  return (
    <FormPanel
      open
      onClose={onClose}
      title={`Koreksi Transaksi ${isIn ? 'Setoran' : 'Penarikan'}`}
      note={`${student.nama} • NIS ${student.nis} (${student.kelas})`}
      onSave={handleSimpanKoreksi}
      action="Simpan Koreksi"
      disabled={hasPaidBills || nominal <= 0 || !isReason(alasan) || projected < 0}
      beside={
        // Begins with the same word as the button that changes nothing: never side by side.
        <Button
          variant="ghost"
          onClick={handleVoidTransaksi}
          className="mr-auto text-trouble hover:bg-trouble-soft hover:text-trouble max-sm:w-full max-sm:flex-none!"
        >
          Batalkan / Hapus Transaksi (Void)
        </Button>
      }
    >
      <div className="space-y-4">
        <Facts
          facts={[
            ['Waktu Transaksi', entryMoment(transaksi.created_at)],
            ['Nominal Saat Ini', formatRupiah(transaksi.nominal)],
            ['Saldo Siswa Saat Ini', formatRupiah(saldo)],
          ]}
        />
        {transaksi.keterangan && (
          <p className="break-words text-muted text-sm">Keterangan: {transaksi.keterangan}</p>
        )}
        {hasPaidBills && (
          <Notice>
            Transaksi ini membayar tagihan, sehingga nominalnya tidak dapat diubah. Batalkan, lalu bayar
            ulang.
          </Notice>
        )}
        <AmountField
          disabled={hasPaidBills}
          label="Nominal Baru yang Benar (Rp)"
          placeholder="0"
          value={typed || null}
          onChange={setTyped}
          className="[&_input]:text-right [&_input]:font-semibold [&_input]:tabular-nums"
        />
        <TextArea
          label="Alasan Koreksi (Wajib Audit)"
          hint={`Min. ${SHORTEST_REASON} karakter`}
          placeholder="Contoh: Salah input kelebihan nol saat setor tunai..."
          value={alasan}
          onChange={setAlasan}
        />
        <div
          aria-live="polite"
          className={cx(
            'min-h-28 rounded-card px-3.5 py-3 text-sm sm:min-h-24',
            projected < 0 ? 'bg-trouble-soft' : 'bg-sunken',
          )}
        >
          {projected < 0 ? (
            <>
              <p className="font-semibold text-trouble">Koreksi Ditolak: Saldo Menjadi Minus</p>
              <p>
                Proyeksi saldo akhir siswa akan menjadi {formatRupiah(projected)}. Siswa ini sudah menarik
                dana sebelumnya, sehingga sisa saldo tidak cukup untuk pengurangan setoran.
              </p>
            </>
          ) : (
            <p className="flex items-baseline justify-between gap-3">
              Proyeksi Saldo Akhir:
              <span className="text-right font-semibold text-base tabular-nums">
                {formatRupiah(projected)}
                {difference !== 0 && (
                  <span className="block font-normal text-muted text-sm">
                    ({difference > 0 && '+'}
                    {formatRupiah(difference)})
                  </span>
                )}
              </span>
            </p>
          )}
        </div>
      </div>
    </FormPanel>
  );
}
