/*
 * Gives the open class its two larger jobs: writing the recaps of all its students at once, and
 * building the ledger for a preview. Both hooks take their scope and students from the Eraport
 * object, so they work on whatever class and semester are chosen there. The synchronisation first
 * reads what is stored, shows what would be replaced, and writes only after consent. The ledger is
 * fetched into the query cache first and shown afterwards, so a failed build leaves the preview as
 * it was. Errors of either job end in a dialog and in the console.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { messageOf } from '@/core/lib/text';
import { buildLegerData } from '../leger/exportLegerExcel';
import { storedEntries, syncRecaps } from '../recaps';
import { DEFAULT_PTS_CONFIG } from '../rules/ptsConfig';
import type { Scope } from '../rules/readiness';
import { KEEP_DECISION } from '../rules/recap';
import { tellSaved } from '../settingWrites';
import type { Eraport } from './useEraport';

/**
 * The keys are the values that the select returns and syncRecaps receives; the texts are only what
 * the user reads.
 */
const DECISIONS = {
  [KEEP_DECISION]: 'Pertahankan keputusan yang sudah diisi',
  'Naik Kelas': 'Terapkan "Naik Kelas" ke semua siswa',
  Lulus: 'Terapkan "Lulus" ke semua siswa',
  'Tinggal Kelas': 'Terapkan "Tinggal Kelas" ke semua siswa',
};

/** Whose entries a class's synchronisation replaces. */
function Replaced({ days, decided }: Awaited<ReturnType<typeof storedEntries>>) {
  // Counts the students with a decision, not the whole class. With 30 decided, a group of 20 is
  // shown as a number because 40 > 30, and the other 10 by name. Exactly half, 15 of 30, is still
  // listed by name.
  const all = [...decided.values()].flat().length;
  return (
    <>
      {days.length > 0 && (
        <div className="mt-2">
          Ketidakhadiran di rekap berikut berubah:
          <ul className="max-h-32 overflow-y-auto text-left">
            {days.map(line => (
              <li key={line}>{line}</li>
            ))}
          </ul>
        </div>
      )}
      {decided.size > 0 && (
        <div className="mt-2">
          Keputusan yang sudah diisi, dan terganti bila satu keputusan diterapkan ke semua siswa:
          <ul className="text-left">
            {[...decided].map(([decision, students]) => (
              <li key={decision}>
                <b>{decision}</b>: {/* What holds for most of the class needs no names. */}
                {students.length * 2 > all
                  ? `${students.length} siswa`
                  : students.map(({ nama }) => nama).join(', ')}
              </li>
            ))}
          </ul>
        </div>
      )}
    </>
  );
}

/** Brings the recaps of the open class up to date, once the user has agreed. */
export function useRecapSync({ scope, students, user }: Eraport) {
  const [isSyncing, setSyncing] = useState(false);

  async function syncRekapMassal() {
    const list = students.data ?? [];
    if (list.length === 0 || isSyncing) return;
    // Outside "Genap" no decision is asked for: the select is left out, the list of decisions
    // stays empty and syncRecaps gets KEEP_DECISION.
    const isYearEnd = scope.semester === 'Genap';
    // Returns nothing, which matters where it serves as the catch handler: stored is then
    // undefined and the job stops before the question.
    const fail = (error: unknown) => {
      console.error('Gagal sync rekap massal:', error);
      void dialogService.fire({
        icon: 'error',
        title: 'Gagal Sync Rekap Massal',
        text: messageOf(error) || 'Terjadi kesalahan saat menyimpan rekap massal.',
      });
    };
    setSyncing(true);
    // Read before asking, since the dialog lists what will change. The busy flag goes down again
    // on success and failure alike, so it isn't set while the user decides.
    const stored = await storedEntries(scope, list)
      .catch(fail)
      .finally(() => setSyncing(false));
    if (!stored) return;
    const { isConfirmed, value } = await dialogService.fire<string>({
      icon: 'question',
      title: `Sync Rekap Massal — Kelas ${scope.kelas}`,
      html: (
        <>
          <p>
            Sistem akan mensinkronkan <b>ketidakhadiran S/I/A harian</b> dan <b>rata-rata rapor berbobot</b>{' '}
            untuk seluruh <b>{list.length} siswa</b> di Kelas {scope.kelas}.
          </p>
          <p className="mt-2">
            Catatan wali kelas, ekskul, sikap, dan prestasi yang sudah diisi manual tetap aman & tidak
            tertimpa.
          </p>
          <Replaced days={stored.days} decided={isYearEnd ? stored.decided : new Map()} />
        </>
      ),
      ...(isYearEnd && {
        input: 'select',
        inputLabel: 'Keputusan Akhir Tahun (Semester Genap):',
        inputOptions: DECISIONS,
        inputValue: KEEP_DECISION,
      }),
      confirmButtonText: 'Sinkron & Simpan Massal',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    setSyncing(true);
    try {
      // An empty or absent choice counts as KEEP_DECISION, so that no decision is applied to the
      // class without having been picked.
      const count = await syncRecaps(scope, list, isYearEnd && value ? value : KEEP_DECISION, user.nama);
      tellSaved(
        'Rekap Massal Tersimpan',
        `${count} siswa di Kelas ${scope.kelas} berhasil disinkronkan absensi & rata-rata rapornya.`,
        2200,
      );
    } catch (error) {
      fail(error);
    } finally {
      setSyncing(false);
    }
  }

  return { isSyncing, syncRekapMassal };
}

/** The ledger of the open class, made anew for each opening and each change of scope. */
export function useLeger({ scope, students, config, kkm }: Eraport) {
  const [report, setReport] = useState<Scope>('SEMESTER');
  const [isOpen, setOpen] = useState(false);
  const [isLoading, setLoading] = useState(false);
  const legerOf = (next: Scope) => {
    // All that the ledger is built from is also part of the query key. Other students, another
    // pass mark or new PTS settings therefore lead to a new cache entry instead of an old ledger.
    const made = {
      ...scope,
      scope: next,
      pts: config.data?.pts ?? DEFAULT_PTS_CONFIG,
      students: students.data ?? [],
      kkmDefault: kkm,
    };
    return queryOptions({
      queryKey: ['leger_preview', scope, made],
      queryFn: () => buildLegerData(scope, made),
    });
  };
  // Stays disabled until the preview is open, so changing class or semester before that builds no
  // ledger.
  const { data } = useQuery({ ...legerOf(report), enabled: isOpen });

  async function openLegerPreview(next = report) {
    if (!students.data?.length || isLoading) return;
    setLoading(true);
    try {
      // With staleTime 0 the ledger is rebuilt even if the cache holds one for the same key.
      // Report and isOpen are set only after it arrived, so the query above finds it under its key
      // at once.
      await queryClient.fetchQuery({ ...legerOf(next), staleTime: 0 });
      setReport(next);
      setOpen(true);
    } catch (error) {
      console.error('Gagal memuat preview leger:', error);
      void dialogService.fire({
        icon: 'error',
        title: 'Gagal Memuat Preview Leger',
        text: messageOf(error) || 'Terjadi kesalahan saat menyiapkan data Leger Nilai.',
      });
    } finally {
      setLoading(false);
    }
  }

  // A disabled query still returns what the cache holds for its key, so data is withheld while the
  // preview is closed.
  return {
    data: isOpen ? data : undefined,
    report,
    isLoading,
    openLegerPreview,
    close: () => setOpen(false),
  };
}
