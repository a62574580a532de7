/*
 * Reads a document id from the address and `tipe` and `kur` from its query string, asks the server
 * about them and draws what comes back. The lookup runs through React Query, and its state picks
 * the view: progress, a failure with a retry, a letter, a report card, or a form for another code.
 * That form doesn't look anything up itself. It navigates to a new address, whose id changes the
 * query key and so starts the next lookup. Every view sits in the same `Frame`, and the school's
 * logo appears once an answer has brought one.
 */
import { useQuery } from '@tanstack/react-query';
import { FileQuestion, Search, ShieldCheck } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Link, useNavigate, useParams, useSearchParams } from 'react-router';
import { callFunction } from '@/core/backend/functions';
import { getActiveSemester, getActiveTahunAjaran } from '@/core/lib/period';
import { messageOf } from '@/core/lib/text';
import { Card } from '@/ui/Card';
import { ErrorState } from '@/ui/ErrorState';
import { IconButton } from '@/ui/IconButton';
import { Spinner } from '@/ui/Spinner';
import { TextField } from '@/ui/TextField';
import { useAccent } from '@/ui/useAccent';
import type { Validation } from '../rules/validation';
import { LetterResult } from './LetterResult';
import { RaporResult } from './RaporResult';

/** Looks a document up as a stranger: the school's server decides what he may see. */
async function lookupDocument(
  id: string,
  tipe: string,
  kur: string,
  signal: AbortSignal,
): Promise<Validation> {
  // The signal comes from React Query, so a lookup that is no longer wanted, because the id
  // changed or the page was left, can be aborted.
  const { data, error } = await callFunction<Validation>(
    'validasi-dokumen',
    { id, tipe, kur, tahun_ajaran: getActiveTahunAjaran(), semester: getActiveSemester() },
    { anonymous: true, signal },
  );
  // An answer without data counts as a failure too, even when no error came with it. The message
  // is then empty, and the page shows its error title without a text.
  if (error || !data) throw new Error(error ?? '');
  return data;
}

function Frame({ logo, logoAlt, children }: { logo?: string | null; logoAlt?: string; children: ReactNode }) {
  return (
    <div className="min-h-dvh bg-page px-4 pt-[calc(var(--safe-top)+1rem)] pb-8">
      <main className="mx-auto max-w-140 space-y-4">
        <header className="flex h-12 items-center justify-between gap-4">
          <p>
            <span className="block font-bold text-lg leading-tight">TaviNelo</span>
            <span className="text-muted text-xs">Public Document Verification</span>
          </p>
          {logo && <img src={logo} alt={logoAlt} className="size-12 object-contain" />}
        </header>
        {children}
      </main>
    </div>
  );
}

function NotFound() {
  const navigate = useNavigate();
  const [code, setCode] = useState('');
  return (
    <Card className="text-center">
      <span className="mx-auto mb-3 grid size-12 place-items-center rounded-full bg-attention-soft text-attention">
        <FileQuestion className="size-6" strokeWidth={1.75} />
      </span>
      <h1 className="text-lg">Dokumen Tidak Ditemukan</h1>
      <p className="mt-1 text-balance text-muted text-sm">
        ID dokumen atau kode QR yang Anda pindai tidak terdaftar di sistem kami atau belum diterbitkan secara
        resmi.
      </p>
      <form
        className="mt-5 flex items-end gap-2 text-left"
        onSubmit={event => {
          event.preventDefault();
          // Blank input does nothing. Encoding keeps a code with a slash in one segment: `A/1`
          // becomes `A%2F1`, which still matches `/validasi/:id`. The new address has no query
          // string, so `tipe` and `kur` fall back to their defaults.
          const asked = code.trim();
          if (asked) void navigate(`/validasi/${encodeURIComponent(asked)}`);
        }}
      >
        <TextField
          aria-label="Kode Validasi / ID"
          placeholder="Masukkan Kode Validasi / ID..."
          autoComplete="off"
          className="flex-1"
          value={code}
          onChange={setCode}
        />
        <IconButton type="submit" variant="quiet" icon={Search} label="Cari Dokumen" />
      </form>
      <Link to="/" className="mt-5 inline-block text-accent-strong text-sm underline underline-offset-2">
        ← Kembali ke Beranda TaviNelo
      </Link>
    </Card>
  );
}

/** The public check of a report card or letter: genuine or not, for whoever scans its code or types it. */
export function ValidasiDokumen() {
  useAccent('orange');
  const id = useParams().id?.trim() ?? '';
  const [query] = useSearchParams();
  const read = (name: string) => query.get(name)?.trim().toUpperCase();
  // Unknown or absent values take the default instead of failing: `?tipe=pts&kur=k13` gives PTS
  // and K13, while `?kur=abc` gives SEMESTER and MERDEKA.
  const tipe = read('tipe') === 'PTS' ? 'PTS' : 'SEMESTER';
  const kur = read('kur') === 'K13' ? 'K13' : 'MERDEKA';
  // While the page stays open, neither focus nor a reconnect repeats the lookup, so the verdict
  // doesn't change under the reader. A failure shows at once because nothing is retried, and a
  // device that reports itself offline gets that failure too instead of a paused query.
  const found = useQuery({
    queryKey: ['preview_validasi', id, tipe, kur],
    queryFn: ({ signal }) => lookupDocument(id, tipe, kur, signal),
    // Each visit asks anew: a card may have been withdrawn.
    gcTime: 0,
    staleTime: 'static',
    retry: false,
    networkMode: 'always',
  });

  // Covers the retry as well as the first lookup, so pressing retry brings the progress card back
  // in place of the old error.
  if (found.isPending || (found.isError && found.isFetching))
    return (
      <Frame>
        <Card className="flex flex-col items-center py-12 text-center" role="status">
          <span className="relative mb-4 grid size-14 place-items-center text-accent">
            <Spinner className="absolute inset-0 size-14" />
            <ShieldCheck className="size-6" />
          </span>
          <p className="font-semibold text-base">Memverifikasi Dokumen...</p>
          <p className="mt-1 text-muted text-sm">Menghubungkan ke Pangkalan Data Digital TaviNelo</p>
        </Card>
      </Frame>
    );
  if (found.isError)
    return (
      <Frame>
        <Card>
          <ErrorState
            title="Dokumen belum bisa diperiksa"
            text={messageOf(found.error) || undefined}
            onRetry={() => found.refetch()}
          />
        </Card>
      </Frame>
    );
  // Pending and failed lookups have returned above, so `data` is present from here on, and `jenis`
  // decides which of its shapes it has.
  const { data } = found;
  if (data.jenis === 'surat')
    return (
      <Frame logo={data.logo} logoAlt="Logo Instansi">
        <LetterResult letter={data} />
      </Frame>
    );
  if (data.jenis === 'rapor')
    return (
      <Frame logo={data.sekolah.kopUrl || data.sekolah.kopUrl2} logoAlt="Logo Sekolah">
        <RaporResult card={data} tipe={tipe} verifiedAt={new Date(found.dataUpdatedAt)} />
      </Frame>
    );
  // Any other `jenis` ends here. The key ties the typed text to one id, so another id starts with
  // an empty field.
  return (
    <Frame>
      <NotFound key={id} />
    </Frame>
  );
}
