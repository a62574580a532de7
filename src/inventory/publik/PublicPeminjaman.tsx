/*
 * Serves the public request page of the school whose id stands in the address. The school is
 * looked up first, and the result picks one of the screens: loading or failed, not found, or the
 * form under the school's name and logo. `Request` then switches between the form and the
 * confirmation, and it remembers which asset the link asked for until the first request is sent.
 */
import { useQuery } from '@tanstack/react-query';
import { CircleCheck, FileQuestion } from 'lucide-react';
import { useState } from 'react';
import { useParams, useSearchParams } from 'react-router';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf } from '@/core/backend/paged';
import { useBranding } from '@/core/branding/BrandingProvider';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { ErrorState } from '@/ui/ErrorState';
import { isUnread } from '@/ui/isUnread';
import { Spinner } from '@/ui/Spinner';
import { useAccent } from '@/ui/useAccent';
import { RequestForm } from './RequestForm';

const publicSchool = (idSekolah: string) => ({
  queryKey: ['public_sekolah', idSekolah],
  // An empty answer becomes null, because React Query does not accept undefined as a result. That
  // leaves undefined to mean "no data yet" and null to mean "no such school", and the component
  // relies on the difference.
  queryFn: async () =>
    rowsOf(await supabase.rpc('sekolah_publik', { p_id_sekolah: idSekolah }, READING))[0] ?? null,
});

/** Where anybody asks the school for a loan, mostly from the code on the storeroom's door. */
export function PublicPeminjaman() {
  useAccent('indigo');
  const { id_sekolah = '' } = useParams();
  const school = useQuery(publicSchool(id_sekolah));
  const branding = useBranding();
  const { data } = school;

  // Covers both waiting and failure, which `isUnread` tells apart. Once the school has been read,
  // a later failed refetch keeps the old data, so a half-filled form is not replaced by the error
  // screen.
  if (data === undefined)
    return (
      <main className="grid min-h-dvh place-items-center bg-page px-4">
        {isUnread(school) ? (
          <ErrorState
            alone
            title="Formulir belum bisa dimuat"
            busy={school.isFetching}
            onRetry={() => school.refetch()}
          />
        ) : (
          <output aria-label="Memuat…">
            <Spinner className="size-8 text-accent" />
          </output>
        )}
      </main>
    );
  // The lookup succeeded but found no school, so trying again is not offered.
  if (data === null)
    return (
      <main className="grid min-h-dvh place-items-center bg-page px-4">
        <EmptyState
          alone
          icon={FileQuestion}
          title="Halaman Tidak Ditemukan"
          text="Tautan formulir peminjaman tidak valid atau sekolah tidak terdaftar."
        />
      </main>
    );

  const name = data.nama_sekolah ?? '';
  // Uses `||` so that an empty stored logo also gives way to the branding's. With neither, the
  // header shows the first letter of the name, as "S" for "sekolah".
  const logo = data.logo || branding.logoUrl;
  return (
    <div className="min-h-dvh bg-page px-4 pt-[calc(var(--safe-top)+1.25rem)] pb-[calc(var(--safe-bottom)+1.5rem)]">
      <div className="mx-auto max-w-140 space-y-4">
        <header className="flex items-center gap-3">
          {logo ? (
            <img src={logo} alt="" className="size-14 shrink-0 object-contain" />
          ) : (
            <span
              aria-hidden
              className="accent-gradient grid size-14 shrink-0 place-items-center rounded-card font-bold text-2xl text-white"
            >
              {name.charAt(0).toUpperCase()}
            </span>
          )}
          <div className="min-w-0">
            <h1 className="text-lg leading-snug">Formulir Peminjaman Aset</h1>
            <p className="text-muted">{name}</p>
          </div>
        </header>
        <main>
          <Request key={id_sekolah} idSekolah={id_sekolah} />
        </main>
        <footer className="pt-2 text-center text-muted text-xs">
          Sistem Inventaris Terintegrasi • Powered by <b>TaviNelo</b>
        </footer>
      </div>
    </div>
  );
}

/**
 * Mounted with the school's id as its key, so moving to another school's address starts over with
 * a fresh form.
 */
function Request({ idSekolah }: { idSekolah: string }) {
  const [search] = useSearchParams();
  // The address is read for the first render alone; a later change of its query does not alter the
  // request under way.
  const [asked, setAsked] = useState(search.get('aset') ?? '');
  const [isSent, setSent] = useState(false);
  // Goes both ways: true after a successful send, false for another request. React applies both
  // state changes together, so the next form is mounted with no asset preselected.
  const turn = (isDone: boolean) => {
    // A link's asset was for the first request.
    setAsked('');
    setSent(isDone);
    window.scrollTo({ top: 0, behavior: 'smooth' });
  };
  // Swapping the form for the card unmounts it, which discards the name, signature and other
  // entries before the next request.
  if (!isSent) return <RequestForm idSekolah={idSekolah} asked={asked} onSent={() => turn(true)} />;
  return (
    <Card role="status" className="py-10 text-center">
      <CircleCheck className="mx-auto mb-3 size-14 text-good" strokeWidth={1.5} />
      <h2 className="text-lg">Pengajuan Berhasil</h2>
      <p className="mx-auto mt-1 max-w-sm text-balance text-muted">
        Permohonan peminjaman Anda telah terkirim dan sedang menunggu persetujuan petugas sarpras.
      </p>
      <Button className="mt-6" onClick={() => turn(false)}>
        Buat Pengajuan Baru
      </Button>
    </Card>
  );
}
