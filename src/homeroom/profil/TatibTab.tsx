/*
 * Shows which of three stages a student's points have reached, then the offences, the late
 * arrivals and the notes of praise. All of it is derived from the student passed in, without a
 * read or state of its own; the lists are cut into pages by PagedList. The late section disappears
 * when it is empty, whereas the other two say so in a sentence.
 */
import { LATE_POINTS, signedPoints } from '@/discipline/shared/points';
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { CARE_POINTS, isPraise } from '../classData';
import { PagedList } from '../PagedList';
import type { RoomStudent } from '../queries';
import { formatDateIndo } from '../roomDates';

/**
 * Must stay in rising order of `from`, because the current stage is found as the last one whose
 * bound is reached. Each `from` must also be unique, as it serves as the React key and marks the
 * current stage. The titles spell out the ranges as fixed text, so they have to be changed by hand
 * together with the bounds.
 */
const STAGES = [
  { from: 0, title: 'Tahap 1: Aman (0 - 19)', deed: 'Pembinaan Wali', look: 'border-good-line bg-good-soft' },
  {
    from: CARE_POINTS,
    title: 'Tahap 2: Waspada (20 - 49)',
    deed: 'Konseling BK & SP 1',
    look: 'border-attention-line bg-attention-soft',
  },
  {
    from: 50,
    title: 'Tahap 3: Kritis (≥ 50)',
    deed: 'Surat Panggilan Ortu',
    look: 'border-trouble-line bg-trouble-soft',
  },
];

/** Where the points lead, what they come from, and what there is to praise. */
export function TatibTab({ student }: { student: RoomStudent }) {
  // The total is taken as stored and not added up from the lists below.
  const { nis, poinPelanggaran, rawLanggar, rawTelat, rawCatatan } = student;
  // The bounds are inclusive: 49 points give the second stage and 50 the third. Points below zero
  // reach no bound, so stage is undefined and none of the three is highlighted.
  const stage = STAGES.findLast(({ from }) => poinPelanggaran >= from);
  // The other notes are not listed in this tab, although the tab's badge in ProfilSiswa360 counts
  // them too.
  const praise = rawCatatan.filter(isPraise);
  // Offences and praise appear in the order they are stored, late days in reverse. toReversed
  // makes a copy, which matters because rawTelat belongs to the shared student and PresensiTab
  // reads it as well. Late days use their date as key, which relies on one entry per day. An
  // offence with negative points gets the care tone, and each late day shows the same fixed
  // LATE_POINTS. The student number goes to each list as `of`, so the text differs from child to
  // child.
  return (
    <>
      <ol className="grid gap-2 sm:grid-cols-3">
        {STAGES.map(({ title, deed, look, from }) => {
          // Compares bounds and not objects; without a stage the left side is undefined, which
          // matches none.
          const isCurrent = stage?.from === from;
          return (
            <li
              key={from}
              aria-current={isCurrent ? 'step' : undefined}
              className={cx(
                'rounded-control border px-3 py-2 text-sm',
                isCurrent ? look : 'border-line text-muted',
              )}
            >
              <p className={cx(isCurrent && 'font-semibold')}>{title}</p>
              <p className="text-xs">{deed}</p>
            </li>
          );
        })}
      </ol>
      <h3 className="mt-5 text-base">Daftar Pelanggaran Tatib & Kasus Tercatat</h3>
      {rawLanggar.length === 0 && (
        <p className="py-3 text-muted text-sm">Tidak ada riwayat pelanggaran tata tertib.</p>
      )}
      <PagedList items={rawLanggar} pageSize={5} sizes={[5, 10, 20]} unit="pelanggaran" of={nis}>
        {shown => (
          <ul className="divide-y divide-line text-sm">
            {shown.map(({ bentuk_pelanggaran, tanggal, pelapor, poin }, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: days of absence have no id
              <li key={at} className="flex min-h-11 items-center gap-3 py-2">
                <span className="min-w-0 flex-1">
                  {bentuk_pelanggaran || 'Pelanggaran Tata Tertib'}
                  <span className="block text-muted text-xs">
                    {formatDateIndo(tanggal)} • Pelapor: {pelapor || 'Guru/Piket'}
                  </span>
                </span>
                <Badge tone={poin < 0 ? 'care' : undefined}>{signedPoints(poin)} Poin</Badge>
              </li>
            ))}
          </ul>
        )}
      </PagedList>
      {rawTelat.length > 0 && (
        <>
          <h3 className="mt-5 text-base">Keterlambatan ({rawTelat.length}x)</h3>
          <PagedList
            items={rawTelat.toReversed()}
            pageSize={5}
            sizes={[5, 10, 20]}
            unit="keterlambatan"
            of={nis}
          >
            {shown => (
              <ul className="divide-y divide-line text-sm">
                {shown.map(({ tanggal, jam_kedatangan }) => (
                  <li key={tanggal} className="flex min-h-11 items-center gap-3 py-2">
                    <span className="min-w-0 flex-1">
                      {formatDateIndo(tanggal)}
                      <span className="block text-muted text-xs">{jam_kedatangan}</span>
                    </span>
                    <Badge>+{LATE_POINTS} Poin</Badge>
                  </li>
                ))}
              </ul>
            )}
          </PagedList>
        </>
      )}
      <h3 className="mt-5 text-base">Rekam Prestasi & Catatan Positif Siswa</h3>
      {praise.length === 0 && (
        <p className="py-3 text-muted text-sm">Belum ada catatan penghargaan atau prestasi khusus.</p>
      )}
      <PagedList items={praise} pageSize={5} sizes={[5, 10, 20]} unit="prestasi" of={nis}>
        {shown => (
          <ul className="divide-y divide-line text-sm">
            {shown.map(({ jenis, catatan, tanggal, created_at }, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: notes keep their order
              <li key={at} className="py-2">
                <p className="font-medium">{jenis || 'Penghargaan / Prestasi'}</p>
                <p>{catatan || '-'}</p>
                <p className="text-muted text-xs">{formatDateIndo(tanggal || created_at)}</p>
              </li>
            ))}
          </ul>
        )}
      </PagedList>
    </>
  );
}
