/*
 * Walks an admin through one loan request in two stages within the same component. The first panel
 * loads the whole loan, shows its facts and takes a note; approving or refusing stores the
 * decision and, for an approval, writes the handover into the asset's history. If the loan has a
 * phone number, the state `told` then swaps in a second panel that offers a WhatsApp message;
 * otherwise a toast ends the matter. The decision must be stored before the history is written,
 * and a ref remembers that first step across retries.
 */
import { useQuery } from '@tanstack/react-query';
import { CircleCheck, CircleX, MessageCircle } from 'lucide-react';
import { useRef, useState } from 'react';
import { useSaving } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { TextArea } from '@/ui/TextArea';
import { showTitle } from '../assets/assets';
import { decisionNotice } from './decisionNotice';
import { formatTanggalSingkat, loanUnits } from './loans';
import { type Decision, logHandover, storeDecision } from './mutations';
import { type ListedLoan, wholeLoan } from './queries';

interface ProsesPeminjamanModalProps {
  /**
   * Only its id is read here: what the panel shows and what gets stored come from the queried
   * whole loan.
   */
  peminjaman: ListedLoan;
  user: SessionUser;
  onClose: () => void;
}

/** Approves or refuses a request, then offers to tell the borrower. */
export function ProsesPeminjamanModal({ peminjaman, user, onClose }: ProsesPeminjamanModalProps) {
  const query = useQuery(wholeLoan(user.id_sekolah, peminjaman.id));
  const loan = query.data;
  const [typed, setNote] = useState<string | null>(null);
  // Null means that nobody has typed yet, so the note already stored with the loan shows through.
  // Emptying the field gives '', which `??` lets stand; with `||` the stored note would jump back
  // in.
  const note = typed ?? loan?.catatan_admin ?? '';
  const [told, setTold] = useState<Decision | null>(null);
  // The decision that has already reached the database. A ref, because it must survive renders
  // between two presses and nothing on screen depends on it.
  const stored = useRef<Decision>(null);
  const [isSaving, saving] = useSaving(message => message || 'Terjadi kesalahan');

  async function decide(decision: Decision) {
    // The buttons wait for the loan as well; this check also narrows the type for the calls below.
    if (!loan) return;
    const isDone = await saving(async () => {
      // After a failure in between only what is still missing is done again.
      if (stored.current !== decision) await storeDecision(user, loan, decision, note);
      // Set only once storeDecision has succeeded. If logHandover then fails, the next press of
      // “Setujui” finds 'disetujui' here, skips the storing and repeats just the history entry.
      stored.current = decision;
      if (decision === 'disetujui') await logHandover(user, loan, note);
    });
    // After a failure the panel stays open with its note, ready for another press.
    if (!isDone) return;
    // With a number to write to, the component stays mounted and the second panel takes over the
    // closing.
    if (loan.no_wa) return setTold(decision);
    // A refusal reads “ditolak”. An approval mentions the stock only while the loan still points
    // to an asset, giving “disetujui & stok diperbarui otomatis”, and plain “disetujui” otherwise.
    const words =
      decision === 'ditolak' ? decision : `disetujui${loan.id_aset ? ' & stok diperbarui otomatis' : ''}`;
    dialogService.toast('Berhasil', 'success', `Peminjaman berhasil ${words}`);
    onClose();
  }

  // This early return has to stay below the hooks, since React needs them called in the same order
  // on each render.
  if (told && loan) {
    const isApproved = told === 'disetujui';
    const MarkIcon = isApproved ? CircleCheck : CircleX;
    // The message carries the same `note` that the decision was stored with. Sending is not
    // awaited: the panel closes at once, whatever becomes of the message.
    const tell = () => {
      const text = decisionNotice(loan, told, note, user.nama_sekolah ?? '');
      void sendWhatsApp(text, loan.no_wa, []);
      onClose();
    };
    return (
      <Panel
        open
        onClose={onClose}
        title={`Peminjaman ${isApproved ? 'Disetujui' : 'Ditolak'}`}
        footer={
          <>
            <Button onClick={onClose}>Lewati</Button>
            <Button variant="primary" icon={MessageCircle} onClick={tell}>
              Kirim via WhatsApp
            </Button>
          </>
        }
      >
        <div className="flex min-h-72 flex-col items-center justify-center text-center">
          <MarkIcon className={isApproved ? 'size-14 text-good' : 'size-14 text-trouble'} strokeWidth={1.5} />
          {isApproved && loan.id_aset && (
            <p className="mt-3 text-muted">Ketersediaan stok diperbarui otomatis.</p>
          )}
          <p className="mt-1 text-balance font-medium">
            Kirim notifikasi ke {loan.nama_peminjam} via WhatsApp?
          </p>
        </div>
      </Panel>
    );
  }
  // While saving, the panel cannot be dismissed and “Tutup” is disabled, so nobody leaves between
  // the two writes. In the facts below, the asset may be missing, hence the optional access to its
  // unit and code.
  return (
    <Panel
      open
      onClose={onClose}
      dismissible={!isSaving}
      toFill
      title="Proses Peminjaman"
      note="Setujui untuk serah terima atau tolak pengajuan"
      footer={
        <>
          <Button variant="ghost" disabled={isSaving} onClick={onClose} className="max-sm:hidden">
            Tutup
          </Button>
          <Button variant="danger-quiet" disabled={!loan || isSaving} onClick={() => void decide('ditolak')}>
            Tolak
          </Button>
          <Button variant="primary" disabled={!loan} busy={isSaving} onClick={() => void decide('disetujui')}>
            Setujui & Pinjamkan
          </Button>
        </>
      }
    >
      <AsyncView query={query} errorTitle="Pengajuan belum bisa dimuat">
        {({ inventaris_aset: asset, ...request }) => (
          <div className="space-y-4">
            {!request.id_aset && (
              <Notice tone="attention">
                Barang ini sudah dihapus dari Katalog Aset: stoknya tidak dihitung lagi.
              </Notice>
            )}
            <Facts
              facts={[
                [
                  'Peminjam',
                  <>
                    {request.nama_peminjam}
                    <span className="block font-normal text-muted">
                      {[showTitle(request.role_peminjam), request.no_wa].filter(Boolean).join(' • ')}
                    </span>
                  </>,
                ],
                [
                  'Barang',
                  <>
                    {request.nama_barang}
                    <span className="block font-normal text-muted">
                      {[loanUnits(request.jumlah, asset?.satuan), asset?.kode_inventaris]
                        .filter(Boolean)
                        .join(' • ')}
                    </span>
                  </>,
                ],
                ['Tgl Pinjam', formatTanggalSingkat(request.tanggal_pinjam)],
                ['Rencana Kembali', formatTanggalSingkat(request.tanggal_kembali_rencana)],
                ['Keperluan', request.keperluan],
              ]}
            />
            <TextArea
              label={
                <>
                  Catatan Admin <span className="font-normal text-muted">(opsional)</span>
                </>
              }
              placeholder="Tambahkan pesan persetujuan atau alasan penolakan..."
              value={note}
              onChange={setNote}
            />
          </div>
        )}
      </AsyncView>
    </Panel>
  );
}
