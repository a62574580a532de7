/*
 * Shows a guard the permit named by the address and lets the camera swap it for another. The
 * address holds the one lasting piece of state: a scan writes the permit's id into the query
 * string, the changed id selects a different query, and the answer is drawn as a card. Scanning is
 * a separate local switch that can be opened from the header, from the error card or from the
 * permit card itself. The sections below the header are independent conditions, so an open scanner
 * can stand above a permit that is already loaded.
 */
import { useQuery } from '@tanstack/react-query';
import { QrCode, ScanLine, ShieldCheck, X } from 'lucide-react';
import { useState } from 'react';
import { useParams, useSearchParams } from 'react-router';
import { CameraView } from '@/core/scanner/CameraView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Spinner } from '@/ui/Spinner';
import { useAccent } from '@/ui/useAccent';
import { parsePermitQr } from '../shared/permits';
import { GateCard } from './GateCard';
import { loadGatePermit } from './gatePermit';
import { playGateTone } from './gateTone';

/** The guard's page: any phone that reads a slip opens it, without an account. */
export function PublicGatePass() {
  useAccent('sky');
  const [search, setSearch] = useSearchParams();
  const params = useParams();
  // The query string wins over the path. Opened with A in the path and then scanning B, the page
  // gets ?id=B while the path still says A, and B is shown. The || also lets an empty ?id= fall
  // through to the path.
  const id = search.get('id') || params.id || '';
  const [isScanning, setScanning] = useState(false);
  // enabled has to follow the spread to have the last word. With no id nothing is fetched, and a
  // disabled query reports isLoading as false, so the prompt to scan appears instead of an endless
  // spinner.
  const permit = useQuery({ ...loadGatePermit(id), enabled: id !== '' });

  function read(code: string): undefined {
    const scanned = parsePermitQr(code);
    // A code that is no permit leaves the camera open and makes no sound, so the guard can simply
    // aim again.
    if (!scanned) return;
    playGateTone('success');
    setScanning(false);
    // This replaces the whole query string, not just id. A new id changes the query key and that
    // alone starts the loading; an identical id changes nothing, which is why the refetch below is
    // needed.
    setSearch({ id: scanned });
    // The same slip again: its state may have changed meanwhile.
    if (scanned === id) void permit.refetch();
  }

  // The error card asks for an error without data: if a repeated read fails after an earlier one
  // succeeded, the permit already loaded stays on the page.
  return (
    // Nothing smaller than 15 px: the reading glasses lie at home.
    <div className="flex min-h-dvh flex-col bg-page pt-safe-top text-sm [--text-sm:0.9375rem]">
      <header className="mx-auto flex w-full max-w-120 flex-wrap items-center gap-3 px-4 py-3">
        <ShieldCheck className="size-7 shrink-0 text-accent" aria-hidden />
        <div className="min-w-0 flex-1 basis-32">
          <h1 className="text-lg leading-tight">Pos Gerbang & Satpam</h1>
          <p className="truncate text-muted">{permit.data?.nama_sekolah || 'TaviNelo Gate Pass'}</p>
        </div>
        <Button
          size="lg"
          variant={id || isScanning ? 'quiet' : 'primary'}
          icon={isScanning ? X : ScanLine}
          title="Buka Kamera Scanner Gerbang"
          aria-pressed={isScanning}
          onClick={() => setScanning(!isScanning)}
        >
          <span className={id || isScanning ? 'max-sm:sr-only' : undefined}>
            {isScanning ? 'Tutup Scanner' : 'Scanner'}
          </span>
        </Button>
      </header>

      <main className="mx-auto flex w-full max-w-120 flex-1 flex-col">
        {isScanning && (
          <Card className="mx-4 mb-4" ref={intoView}>
            <p className="mb-3 flex items-center justify-between gap-3 font-semibold">
              Arahkan ke QR Siswa
              <Button onClick={() => setScanning(false)}>Batal</Button>
            </p>
            <CameraView
              viewId="gate-scanner-box"
              showsName={false}
              onScan={read}
              codeLabel="Ketik kode izin"
              refusal={{
                title: 'Tidak dapat mengakses kamera.',
                text: 'Pastikan izin kamera telah disetujui di browser.',
              }}
            />
            <p className="mt-3 text-center text-muted">Arahkan kamera ke slip izin atau layar HP siswa</p>
          </Card>
        )}
        {!id && !isScanning && (
          <EmptyState
            icon={QrCode}
            title="Scan slip izin siswa"
            text="Ketuk Scanner, lalu arahkan kamera ke kode QR pada slip kertas atau layar HP siswa."
            className="mx-4"
          />
        )}
        {permit.isLoading && (
          <output className="flex flex-col items-center gap-2 px-4 py-16 text-center">
            <Spinner className="size-8 text-accent" />
            <b className="font-semibold text-lg">Memverifikasi Izin Siswa...</b>
            <span className="text-muted">Menghubungkan ke basis data Meja Piket</span>
          </output>
        )}
        {permit.isError && !permit.data && (
          <Card className="mx-4 text-center" role="alert">
            <h2 className="text-lg">Izin Tidak Ditemukan</h2>
            <p className="mt-1 text-muted">{permit.error.message}</p>
            <Button
              wide
              variant="primary"
              size="lg"
              icon={ScanLine}
              className="mt-4"
              onClick={() => setScanning(true)}
            >
              Scan QR Izin Lain
            </Button>
          </Card>
        )}
        {permit.data && (
          // What was typed and answered belongs to one permit.
          <GateCard key={permit.data.id} permit={permit.data} onScan={() => setScanning(true)} />
        )}
      </main>
      <footer className="px-4 py-3 pb-[calc(var(--safe-bottom)+0.75rem)] text-center text-faint text-xs">
        SISTEM MONITORING GERBANG 2 TAHAP • TAVINELO
      </footer>
    </div>
  );
}

/** The button that opens the camera may stand at the foot of the page. */
const intoView = (panel: HTMLElement | null) => panel?.scrollIntoView({ block: 'nearest' });
