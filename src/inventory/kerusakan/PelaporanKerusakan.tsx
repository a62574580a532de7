/*
 * Lets staff report a broken asset: find it by search or QR code, describe the damage, send.
 * Inventory managers are sent to the catalogue instead, and users who aren't staff see only a
 * notice. The form holds the chosen asset and the entered details; the search part hands its
 * choice up and disappears once there is one. Sending checks the input, submits the report, tells
 * whether it went out or was queued, and then leaves the page.
 */
import { useQuery } from '@tanstack/react-query';
import { ArrowLeft, Package, ScanLine, Send, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Navigate } from 'react-router';
import { useSaving } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import { useWayBack } from '@/core/app/useWayBack';
import { useNewEntry } from '@/core/backend/writes';
import { messageOf } from '@/core/lib/text';
import { isStaff, normalizeRoles } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { EmptyState } from '@/ui/EmptyState';
import { Field } from '@/ui/Field';
import { IconButton } from '@/ui/IconButton';
import { SearchField } from '@/ui/SearchField';
import { SkeletonList } from '@/ui/Skeleton';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { isInventoryManager } from '../access';
import { showTitle } from '../assets/assets';
import { Step } from '../publik/Step';
import { QRScannerModal } from '../QRScannerModal';
import { PhotoField } from './PhotoField';
import {
  assetHits,
  type ReportedAsset,
  reportableAssets,
  scannedAsset,
  submitDamageReport,
} from './reportDamage';
import { type DamageLevel, LEVELS } from './words';

/** Where anybody on the staff reports what is broken, standing before it. */
export function PelaporanKerusakan() {
  const user = useSession();
  const leave = useWayBack();
  if (!user) return null;
  // Comes before the staff check below, so a manager who also counts as staff is still redirected
  // and never sees the form.
  if (isInventoryManager(user)) return <ToCatalogue />;
  return (
    <div className="min-h-dvh px-4 pt-[calc(var(--safe-top)+0.75rem)] pb-[calc(var(--safe-bottom)+1.5rem)]">
      <div className="mx-auto max-w-140 space-y-4">
        <header className="flex items-center gap-2">
          <IconButton icon={ArrowLeft} label="Kembali" onClick={leave} className="-ml-2" />
          <div>
            <h1 className="text-lg leading-snug">Lapor Kerusakan</h1>
            <p className="text-muted text-sm">Pilih aset lalu kirim laporan ke tim sarpras</p>
          </div>
        </header>
        <main>
          {isStaff(normalizeRoles(user.role)) ? (
            <ReportForm user={user} onSent={leave} />
          ) : (
            <EmptyState
              icon={Package}
              title="Halaman ini untuk guru dan staf"
              text="Sampaikan barang yang rusak kepada guru atau wali kelasmu."
            />
          )}
        </main>
      </div>
    </div>
  );
}

/** Those who manage the inventory write damage into the asset itself. */
function ToCatalogue() {
  // The message belongs in an effect because rendering must stay free of side effects; with no
  // dependencies, re-rendering doesn't repeat it.
  useEffect(() => {
    const text =
      'Admin/Sarpras tidak menggunakan halaman ini. Silakan laporkan kerusakan melalui menu Katalog Aset.';
    void dialogService.fire('Info', text, 'info');
  }, []);
  // Replaces the history entry: otherwise going back from the catalogue would land here and
  // redirect again.
  return <Navigate to="/inventaris" replace />;
}

/**
 * The starting values of a report, used at first and again with each change of asset. The casts
 * widen the types: without them the state would take the level for any string and the photo for
 * nothing but null.
 */
const EMPTY = {
  tingkat: 'rusak_ringan' as DamageLevel,
  lokasi: '',
  deskripsi: '',
  foto: null as File | null,
};

function ReportForm({ user, onSent }: { user: SessionUser; onSent: () => void }) {
  // The school's list is loaded here, not in the search part, because a scanned code is looked up
  // in it as well and it should outlast the search being hidden.
  const assets = useQuery(reportableAssets(user.id_sekolah));
  const [asset, setAsset] = useState<ReportedAsset | null>(null);
  const [form, setForm] = useState(EMPTY);
  // Gives the id under which a report is sent, asked for by the asset's id, so the id is tied to
  // what is being reported and not made up inside the submission.
  const entryOf = useNewEntry();
  const [isSending, sending] = useSaving();
  // Keeps the button disabled after a success while the closing dialog is still open. The busy
  // flag covers only the sending itself, so without this the same report could be sent again in
  // between.
  const [isSent, setSent] = useState(false);
  // Merges into the current state, not into the one of the last render, so several changes in a
  // row don't undo each other.
  const change = (part: Partial<typeof form>) => setForm(current => ({ ...current, ...part }));
  // Sets every field anew, so that a description or photo of one asset can't end up in the report
  // on another. The asset's usual place is offered as the location: one kept in "Lab Komputer"
  // starts with that text, which the user may change. Null, from the button that swaps the asset,
  // brings the search back with an empty form.
  const choose = (next: ReportedAsset | null) => {
    setAsset(next);
    change({ ...EMPTY, lokasi: next?.nama_lokasi ?? '' });
  };

  // Three outcomes: a match is chosen just as if it had been clicked, no match gives a warning,
  // and an error gives its own message. Errors are caught here because the caller doesn't wait for
  // the promise.
  async function lookupScannedAsset(text: string) {
    try {
      // The list may not have loaded yet when somebody scans; the lookup then gets an empty one
      // instead of having to wait.
      const found = await scannedAsset(user.id_sekolah, text, assets.data ?? []);
      if (found) return choose(found);
      const reason = 'Aset dengan kode ini tidak ditemukan di database.';
      void dialogService.fire('Tidak Ditemukan', reason, 'warning');
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error), 'error');
    }
  }

  async function send() {
    // Only the first problem is told, in the order of the form. Text made of blanks counts as
    // missing, though what is sent is the text as typed.
    const problem =
      (!asset && 'Silakan pilih aset yang rusak terlebih dahulu') ||
      (!form.deskripsi.trim() && 'Deskripsi kerusakan wajib diisi') ||
      (!form.lokasi.trim() && 'Lokasi kerusakan wajib diisi');
    // A missing asset already is a problem; testing it again lets TypeScript know that it is there
    // from here on.
    if (!asset || problem) return dialogService.fire('Validasi', problem || '', 'warning');
    // Declared outside because the saving helper reports only whether the work was done, while the
    // message below depends on how.
    let way: 'online' | 'offline' = 'online';
    const isDone = await sending(async () => {
      way = await submitDamageReport(user, { ...form, asset, id: entryOf(asset.id).id });
    });
    // After a failure everything entered stays in place and the button works again, so the user
    // can retry without typing it anew.
    if (!isDone) return;
    setSent(true);
    // A queued report counts as done as well: it passes the check above and differs only in what
    // the user is told.
    await (way === 'online'
      ? dialogService.fire(
          'Laporan Terkirim!',
          'Laporan kerusakan Anda telah dikirim. Tim sarpras akan segera meninjaunya.',
          'success',
        )
      : dialogService.fire(
          'Tersimpan Offline!',
          'Laporan kerusakan masuk antrean dan akan dikirim otomatis saat koneksi kembali.',
          'info',
        ));
    // Leaves only after the dialog has been awaited, so the page doesn't change beneath the
    // message.
    onSent();
  }

  // Browser validation is off so that a submit reaches the checks in send and their messages. The
  // details and the submit button appear only with a chosen asset.
  return (
    <form
      noValidate
      className="space-y-4"
      onSubmit={event => {
        // Without this the browser would submit the form itself and reload the page, losing the
        // state.
        event.preventDefault();
        void send();
      }}
    >
      <Step
        number={1}
        title="Pilih Aset yang Rusak"
        note={asset ? undefined : 'Cari nama/kode barang atau pindai QR code'}
      >
        {asset ? (
          <div className="flex items-start gap-2 rounded-control border border-accent-line bg-accent-soft py-2 pr-1 pl-3 text-sm">
            <div className="min-w-0 flex-1 py-1">
              <p className="break-words font-semibold">{asset.nama_barang}</p>
              <p className="text-muted">
                {[asset.kode_inventaris, showTitle(asset.kategori), asset.nama_lokasi || 'Tanpa lokasi']
                  .filter(Boolean)
                  .join(' • ')}
              </p>
            </div>
            <IconButton icon={X} label="Ganti aset" onClick={() => choose(null)} />
          </div>
        ) : (
          <AssetSearch
            idSekolah={user.id_sekolah}
            assets={assets}
            onChoose={choose}
            onScan={text => void lookupScannedAsset(text)}
          />
        )}
      </Step>
      {asset && (
        <>
          <Step number={2} title="Detail Kerusakan" note="Jelaskan tingkat, lokasi, dan kondisi kerusakan">
            <Field label="Tingkat Kerusakan">
              <ChoiceTiles
                label="Tingkat Kerusakan"
                options={LEVELS}
                value={form.tingkat}
                onChange={tingkat => change({ tingkat })}
                className="grid-cols-2"
              />
            </Field>
            <TextField
              label="Lokasi Kerusakan"
              required
              placeholder="Contoh: Ruang Kelas X-A, Lab Komputer"
              preset
              value={form.lokasi}
              onChange={lokasi => change({ lokasi })}
            />
            <TextArea
              label="Deskripsi Kerusakan"
              required
              placeholder="Contoh: Layar proyektor berkedip dan muncul garis hitam vertikal di tengah..."
              value={form.deskripsi}
              onChange={deskripsi => change({ deskripsi })}
            />
            <PhotoField label="Foto Bukti" value={form.foto} onChange={foto => change({ foto })} />
          </Step>
          <Button
            type="submit"
            variant="primary"
            size="lg"
            wide
            icon={Send}
            busy={isSending}
            disabled={isSent}
          >
            {isSending ? 'Mengirim Laporan...' : 'Kirim Laporan Kerusakan'}
          </Button>
        </>
      )}
    </form>
  );
}

interface AssetSearchProps {
  idSekolah: string;
  /**
   * The whole query state, not just the rows, so that the search can also show that the list is
   * loading or has failed.
   */
  assets: Loadable<ReportedAsset[]>;
  onChoose: (asset: ReportedAsset) => void;
  onScan: (text: string) => void;
}

/**
 * Lives only while no asset is chosen. Its text and scanner state go with it, so swapping the
 * asset starts from an empty search.
 */
function AssetSearch({ idSekolah, assets, onChoose, onScan }: AssetSearchProps) {
  const [text, setText] = useState('');
  const [isScanning, setScanning] = useState(false);
  const hits = useQuery(assetHits(idSekolah, text, assets));
  // Nothing is listed until something other than blanks is typed. While the asset list has no
  // data, its own state is shown, loading or error; only then do the hits take over. Otherwise a
  // list that couldn't be loaded might look like a search without results.
  return (
    <>
      <div className="flex gap-2">
        <SearchField
          value={text}
          onChange={setText}
          placeholder="Cari nama, kode, atau lokasi aset..."
          className="flex-1"
        />
        <IconButton icon={ScanLine} label="Scan QR aset" variant="quiet" onClick={() => setScanning(true)} />
      </div>
      <QRScannerModal isOpen={isScanning} onClose={() => setScanning(false)} onScanSuccess={onScan} />
      {text.trim() !== '' && (
        <AsyncView
          query={assets.data ? hits : { ...assets, data: undefined }}
          errorTitle="Daftar aset belum bisa dimuat"
          loading={<SkeletonList />}
          empty={<p className="py-2 text-muted text-sm">Aset tidak ditemukan</p>}
        >
          {found => (
            <ul aria-label="Aset yang ditemukan" className="-mx-2 divide-y divide-line">
              {found.map(hit => (
                <li key={hit.id}>
                  <button
                    type="button"
                    onClick={() => onChoose(hit)}
                    className="min-h-12 w-full rounded-control px-2 py-2 text-left text-sm hover:bg-sunken"
                  >
                    <span className="block font-medium">{hit.nama_barang}</span>
                    <span className="text-muted text-xs">
                      {[hit.kode_inventaris, hit.nama_lokasi || 'Tanpa lokasi'].filter(Boolean).join(' • ')}
                    </span>
                  </button>
                </li>
              ))}
            </ul>
          )}
        </AsyncView>
      )}
    </>
  );
}
