/*
 * Compares the installed build with the release row in the database and acts on one of two kinds
 * of update. A newer package opens a dialog whose buttons download it in the system browser or
 * copy its link. Otherwise a differing web bundle is fetched in the background for a later start.
 * `watchForUpdates` drives this shortly after launch and on each return to the foreground.
 */
import { Check } from 'lucide-react';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { dialogService } from '../app/dialogService';
import { supabase } from '../backend/client';
import { appInfo, liveBundle, onResume, openSystemBrowser } from './nativeShell';
import { readReleaseNotes } from './releaseNotes';

const APP_ID = 'tavinelo-guru';
const LIVE_VERSION = 'TaviNelo_liveVersion';
const APP_BUILD = 'TaviNelo_appBuild';
const FIRST_CHECK_MS = 1500;

interface Update {
  versionName: string;
  downloadUrl: string;
  isForced: boolean;
  notes: string[];
}

/**
 * If the system browser cannot be opened, the page itself goes to the address. The dialog follows
 * in both cases, and its second button leads back here for another try.
 */
async function download(update: Update): Promise<void> {
  await openSystemBrowser(update.downloadUrl).catch(() => location.assign(update.downloadUrl));
  await showDownloadStartedDialog(update);
}

export async function showDownloadStartedDialog(update: Update): Promise<void> {
  const { dismiss } = await dialogService.fire({
    icon: 'success',
    title: 'Membuka Browser...',
    html: (
      <>
        File APK (<strong>v{update.versionName}</strong>) sedang diunduh melalui browser HP Anda.
        <p className="mt-2 text-xs">
          Silakan periksa bilah notifikasi atau folder <strong>Download</strong> di HP Anda untuk melihat
          status unduhan.
        </p>
      </>
    ),
    confirmButtonText: 'Tutup',
    showCancelButton: true,
    cancelButtonText: 'Unduh Ulang',
  });
  // The cancel button is the one labelled `Unduh Ulang`, so only that reason repeats the download;
  // other ways of closing end the loop.
  if (dismiss === dialogService.DismissReason.cancel) await download(update);
}

async function copyLink(url: string) {
  try {
    await navigator.clipboard.writeText(url);
    await dialogService.fire({
      icon: 'success',
      title: 'Tautan Disalin!',
      text: 'Tautan unduhan berhasil disalin ke clipboard.',
      timer: 1500,
      showConfirmButton: false,
    });
  } catch {
    // Reached when the clipboard refuses: the link stands in a read-only field to be copied by
    // hand.
    await dialogService.fire({
      icon: 'info',
      title: 'Salin Tautan',
      input: 'text',
      inputValue: url,
      inputAttributes: { readOnly: 'true' },
    });
  }
}

/**
 * Draws its own buttons, as the dialog around it shows none. After copying the link the offer is
 * opened again, so a forced update stays in front of the user; a forced one also lacks the `Nanti
 * Saja` button.
 */
function UpdateOffer({ update }: { update: Update }) {
  const { notes } = update;
  return (
    <div className="text-left">
      <p className="flex flex-wrap gap-2">
        <Badge tone="accent">Versi Baru {update.versionName}</Badge>
        <Badge tone={update.isForced ? 'attention' : 'neutral'}>
          {update.isForced ? 'Wajib Update' : 'Pembaruan Sistem'}
        </Badge>
      </p>
      <p className="mt-3">
        Telah hadir pembaruan resmi TaviNelo untuk meningkatkan stabilitas, kecepatan, dan kenyamanan kerja
        Anda.
      </p>
      <h3 className="mt-4 flex justify-between gap-2 text-ink">
        Rincian Fitur & Pembaruan:
        <span className="font-normal text-muted">
          {notes.length > 0 ? `${notes.length} Pembaruan` : 'Terbaru'}
        </span>
      </h3>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: long notes scroll by keyboard; Enter downloads nothing by accident */}
      <ul tabIndex={0} className="mt-2 max-h-[33dvh] space-y-1.5 overflow-y-auto outline-none">
        {(notes.length > 0
          ? notes
          : ['Pembaruan fitur, optimasi performa sistem, dan perbaikan stabilitas.']
        ).map(note => (
          <li key={note} className="flex gap-2">
            <Check className="mt-0.5 size-4 shrink-0 text-good" aria-hidden />
            {note}
          </li>
        ))}
      </ul>
      <p className="mt-3 text-xs">Pembaruan akan otomatis diunduh melalui browser perangkat Anda.</p>
      <div className="mt-5 grid gap-2">
        <Button variant="primary" onClick={() => download(update)}>
          🚀 Unduh Pembaruan Sekarang
        </Button>
        <Button onClick={() => copyLink(update.downloadUrl).then(() => showNativeUpdateDialog(update))}>
          Salin Tautan
        </Button>
        {!update.isForced && (
          <Button variant="ghost" onClick={dialogService.close}>
            Nanti Saja
          </Button>
        )}
      </div>
    </div>
  );
}

export async function showNativeUpdateDialog(update: Update): Promise<void> {
  await dialogService.fire({
    title: 'Pembaruan Aplikasi Tersedia!',
    html: <UpdateOffer update={update} />,
    showConfirmButton: false,
    allowOutsideClick: !update.isForced,
  });
}

/**
 * Failures are logged and kept here, so the caller carries on as if nothing had been offered.
 */
async function prepareLiveBundle(version: string, url: string, installedVersion: string): Promise<void> {
  try {
    // `runningVersion` is null on the built-in bundle; then the last prepared version counts, and
    // failing that the package's own version name.
    const running =
      (await liveBundle.runningVersion()) ?? localStorage.getItem(LIVE_VERSION) ?? installedVersion;
    // The second comparison covers a bundle that is prepared but not yet started: with 1.0 running
    // and 1.1 stored, an offered 1.1 is not downloaded again. Only equality is tested, so the
    // order of versions plays no part.
    if (version === running || version === localStorage.getItem(LIVE_VERSION)) return;
    console.info(`[OTA] Menemukan live update baru: v${version} (aktif: ${running})`);
    await liveBundle.prepare(url, version);
    // Stored only after `prepare` succeeds; a failed download is therefore tried again at the next
    // check.
    localStorage.setItem(LIVE_VERSION, version);
    console.info(`[OTA] Live update v${version} berhasil disiapkan untuk sesi berikutnya.`);
  } catch (error) {
    console.error('[OTA] Gagal memproses live update:', error);
  }
}

async function checkForUpdate(): Promise<void> {
  const { build, version } = await appInfo();
  const installed = Number.parseInt(build, 10);
  // Without a numeric build there is nothing to compare, so neither kind of update is looked for.
  if (Number.isNaN(installed)) return;
  const { data, error } = await supabase.from('app_versions').select('*').eq('app_id', APP_ID).single();
  if (!data) {
    console.error('[Update] Gagal mengambil info update dari Supabase:', error);
    return;
  }
  // A newer package goes first and ends the check: build 41 against `version_code` 42 opens the
  // dialog and leaves the web bundle alone. With 42 against 42 the bundle is considered.
  if (installed < Number(data.version_code)) {
    await showNativeUpdateDialog({
      versionName: data.version_name,
      downloadUrl: data.download_url,
      isForced: data.force_update,
      notes: readReleaseNotes(data.release_notes || data.live_update_notes),
    });
    return;
  }
  if (data.live_update_version && data.live_update_url) {
    await prepareLiveBundle(data.live_update_version, data.live_update_url, version);
  }
  localStorage.setItem(APP_BUILD, String(installed));
}

/** Offers a newer package, and prepares a newer web bundle for the next start; returns what ends the watch. */
export function watchForUpdates(): () => void {
  // Runs from a timer and a listener, where nobody awaits the result, so rejections are caught
  // here. A postponed offer is not remembered and appears again on the next resume.
  const check = () =>
    void checkForUpdate().catch(error =>
      console.warn('[Update] Check skipped (non-native or error).', error),
    );
  const timer = setTimeout(check, FIRST_CHECK_MS);
  const stopListening = onResume(check);
  return () => {
    // Stopping before the first check has begun cancels it; a check already under way runs to its
    // end.
    clearTimeout(timer);
    stopListening();
  };
}
