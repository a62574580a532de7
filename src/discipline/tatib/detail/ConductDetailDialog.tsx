/*
 * Shows one student's discipline standing in a panel and can refer that student to counselling.
 * The summary figures come from the ranking row passed in, while the lists below come from a
 * separate query for the student's records. StudentSections sorts those records by kind and draws
 * them through Section and Line. A referral fetches the ranking anew, asks for confirmation with
 * the fresh numbers, looks for a case that is already open and only then opens one.
 */
import { useQuery } from '@tanstack/react-query';
import { HeartHandshake } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Figures } from '@/ui/Figures';
import { Panel } from '@/ui/Panel';
import { SkeletonRows } from '@/ui/Skeleton';
import { kindOf, LATE_POINTS } from '../../shared/points';
import { shortDay } from '../../shared/recordDates';
import { type ConductRecord, type LatenessEntry, studentRecords } from '../../shared/records';
import type { Paradigm } from '../paradigm';
import { type ConductRankingEntry, fetchPeringkatTatib } from '../ranking';
import { useEvidence } from '../useEvidence';
import { type Incidents, isReferralAdvised, openCase, openCaseOf, urgencyOf } from './referral';

interface ConductDetailDialogProps {
  user: SessionUser;
  /**
   * Supplies the name, class and totals at once, before the records have loaded. The figures in
   * the panel stay those of this row even after a referral has fetched newer ones.
   */
  siswa: ConductRankingEntry;
  paradigmMode: Paradigm;
  onClose: () => void;
}

/** All that the book holds about one student, and the way to the counsellor. */
export function ConductDetailDialog({ user, siswa, paradigmMode, onClose }: ConductDetailDialogProps) {
  const { id_sekolah } = user;
  const records = useQuery(studentRecords(id_sekolah, siswa.nis));
  // Used in two places: show opens the photo of a record by its id, and viewer has to be rendered,
  // which happens at the end of the panel.
  const evidence = useEvidence(id_sekolah);
  const [isReferring, setReferring] = useState(false);
  const isPositive = paradigmMode === 'sra';
  // Serves only to decide how prominent the referral button is. The referral works out its own,
  // fresher numbers.
  const incidents = incidentsOf(siswa);

  // The busy flag covers the whole run, including the time the confirmation is open.
  async function referStudentToCounselling() {
    setReferring(true);
    try {
      // What the counsellor reads is of now.
      const standing = await queryClient.fetchQuery({ ...fetchPeringkatTatib(id_sekolah), staleTime: 0 });
      // A staleTime of 0 makes fetchQuery go to the source even when the ranking is cached. If the
      // student is no longer in the fresh list, the row the dialog was opened with is used
      // instead.
      const current = incidentsOf(standing.find(({ nis }) => nis === siswa.nis) ?? siswa);
      if (!(await confirmReferral(siswa, current))) return;
      // Asked after the confirmation, as close as possible to opening the case, because a
      // colleague may have opened one in the meantime. An active case ends the referral with a
      // notice naming its category and status.
      const active = await openCaseOf(siswa.nis.trim(), id_sekolah);
      if (active) {
        const text = `${siswa.nama} sudah memiliki kasus aktif di BK (${active.kategori} • status: ${active.status}).`;
        return void dialogService.fire('Kasus BK Sudah Aktif', text, 'info');
      }
      // Gets the same numbers that were just confirmed, and the NIS trimmed in the same way as for
      // the lookup above.
      await openCase(user, siswa.nis.trim(), current);
      void dialogService.fire({
        toast: true,
        timer: 2200,
        icon: 'success',
        title: 'Berhasil Dirujuk ke BK',
        text: `Kasus untuk ${siswa.nama} kini tampil di Dashboard Bimbingan Konseling.`,
      });
    } catch (error) {
      // Catches a failure of any step: the ranking, the lookup or the opening. The fixed sentence
      // is used when the error carries no message.
      const reason = messageOf(error) || 'Tidak dapat membuat kasus BK.';
      void dialogService.fire('Gagal Merujuk', reason, 'error');
    } finally {
      // Runs after the early returns too, so cancelling or meeting an active case frees the button
      // again.
      setReferring(false);
    }
  }

  // Shared by both paradigms, which differ only in wording. Three late arrivals worth 15 points
  // read 3x with +15p in the positive mode, and 3 Kali with +15 Poin in the conventional one.
  // Without late arrivals there is no note.
  const late = {
    key: 'telat',
    label: isPositive ? 'Telat' : 'Keterlambatan',
    value: `${siswa.totalTelat}${isPositive ? 'x' : ' Kali'}`,
    note: siswa.totalTelat > 0 ? `+${siswa.poinTelat}${isPositive ? 'p' : ' Poin'}` : undefined,
  };

  // The referral button is always available and merely stands out once violations and late
  // arrivals together reach the advised number, so one violation and two late arrivals count as
  // three. AsyncView is told that the result is never empty because each section has its own text
  // for having no lines.
  return (
    <Panel
      open
      onClose={onClose}
      size="lg"
      title={siswa.nama}
      note={`${siswa.kelas} · ${siswa.nis}`}
      footer={
        <>
          <Button onClick={onClose}>Tutup</Button>
          <Button
            icon={HeartHandshake}
            variant={isReferralAdvised(incidents.violations + incidents.late) ? 'primary' : 'quiet'}
            busy={isReferring}
            onClick={() => void referStudentToCounselling()}
          >
            {isReferring ? 'Merujuk...' : 'Rujuk ke BK'}
          </Button>
        </>
      }
    >
      <Figures
        label="Ringkasan"
        figures={
          isPositive
            ? [
                { key: 'apresiasi', label: 'Apresiasi', value: `+${siswa.poinPenghargaan}` },
                { key: 'binaan', label: 'Binaan', value: `+${siswa.poinMurniPelanggaran}` },
                { key: 'restitusi', label: 'Restitusi', value: `${siswa.restitusi}x` },
                late,
              ]
            : [{ key: 'sanksi', label: 'Total Poin Sanksi', value: `${siswa.totalPoin} Poin` }, late]
        }
      />
      <AsyncView
        query={records}
        loading={<SkeletonRows />}
        errorTitle="Rekam siswa belum bisa dimuat"
        isEmpty={() => false}
      >
        {data => (
          <StudentSections
            late={data.late}
            conduct={data.conduct}
            isPositive={isPositive}
            onPhoto={id => void evidence.show(id)}
          />
        )}
      </AsyncView>
      {evidence.viewer}
    </Panel>
  );
}

/**
 * Awards and restitution don't count as incidents. The button, the confirmation and the case all
 * use this one reduction, so they count alike.
 */
const incidentsOf = ({ pelanggaran, totalTelat, totalPoin }: ConductRankingEntry): Incidents => ({
  violations: pelanggaran,
  late: totalTelat,
  points: totalPoin,
});

/**
 * Resolves to true only when the user confirms. Urgency weighs the sum of both counts with the
 * points: one violation and four late arrivals with 25 points are five incidents, shown as TINGGI.
 */
async function confirmReferral(siswa: ConductRankingEntry, { violations, late, points }: Incidents) {
  const { isConfirmed } = await dialogService.fire({
    icon: 'question',
    title: 'Rujuk Siswa ke Bimbingan Konseling?',
    html: (
      <>
        <p>
          Buka kasus bimbingan di modul <b>BK</b> untuk <b>{siswa.nama}</b> ({siswa.kelas || '-'})?
        </p>
        <p className="mt-2 text-xs">
          Ringkasan: {violations} pembinaan/pelanggaran, {late} keterlambatan ({points} poin). Urgensi:{' '}
          <b>{urgencyOf(violations + late, points).toUpperCase()}</b>.
        </p>
      </>
    ),
    confirmButtonText: 'Ya, Rujuk ke BK',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}

interface StudentSectionsProps {
  late: readonly LatenessEntry[];
  conduct: readonly ConductRecord[];
  isPositive: boolean;
  /**
   * Takes the id of the conduct record, not of a photo.
   */
  onPhoto: (id: string) => void;
}

function StudentSections({ late, conduct, isPositive, onPhoto }: StudentSectionsProps) {
  // Compares through kindOf and not the raw tipe, so records with a null tipe are sorted as well.
  // The parameter type admits only the kinds kindOf can return.
  const ofKind = (kind: ReturnType<typeof kindOf>) => conduct.filter(({ tipe }) => kindOf(tipe) === kind);
  // Takes the wording of a section first and returns the function that map applies to each row.
  // With a minus sign and Pembina, a record of 10 points by Tono shows -10 and Pembina: Tono. The
  // points are those recorded, not their effect on the total: restitution of 30 reads -30 even
  // where only 5 points were left to lower.
  const line = (sign: string, by: string, unknown: string, mark: string) => (row: ConductRecord) => (
    <Line
      key={row.id}
      title={row.bentuk_pelanggaran || '-'}
      badge={row.kategori}
      about={`${shortDay(row.tanggal || row.created_at)} • ${by}: ${row.pelapor || unknown}`}
      note={row.tindak_lanjut && `${mark} ${row.tindak_lanjut}`}
      points={`${sign}${row.poin}`}
      onPhoto={row.hasPhoto ? () => onPhoto(row.id) : undefined}
    />
  );
  // Awards and restitution appear in the positive paradigm alone. Violations and late arrivals are
  // listed in both, under different headings for the violations.
  return (
    <>
      {isPositive && (
        <>
          <Section
            title="Apresiasi & Karakter Baik"
            empty="Belum ada catatan apresiasi karakter."
            lines={ofKind('penghargaan').map(line('+', 'Pencatat', 'Guru', '💬'))}
          />
          <Section
            title="Aksi Restitusi & Pemulihan"
            empty="Belum ada aksi restitusi yang tercatat."
            lines={ofKind('restitusi').map(line('-', 'Pembina', 'Guru', '🤝'))}
          />
        </>
      )}
      <Section
        title={isPositive ? 'Catatan Pembinaan & Perilaku' : 'Riwayat Pelanggaran'}
        empty="Tidak ada riwayat catatan pembinaan/pelanggaran."
        lines={ofKind('pelanggaran').map(line('+', 'Pelapor', 'Sistem', '🛡️ Tindak lanjut:'))}
      />
      <Section
        title="Riwayat Keterlambatan"
        empty="Tidak ada riwayat keterlambatan."
        lines={late.map(row => (
          <Line
            key={row.id}
            title={shortDay(row.tanggal || row.created_at)}
            about={`Jam ${row.jam_kedatangan || '-'} • ${row.alasan || 'Tanpa keterangan'}`}
            points={`+${LATE_POINTS} Poin`}
          />
        ))}
      />
    </>
  );
}

/**
 * The count in the heading is the number of lines passed in, so callers filter beforehand and give
 * each line its key.
 */
function Section({ title, empty, lines }: { title: string; empty: string; lines: ReactNode[] }) {
  return (
    <section className="mt-5">
      <h3 className="sticky -top-1 z-1 border-line border-b bg-card py-2 font-semibold text-sm">
        {title} ({lines.length})
      </h3>
      {lines.length > 0 ? (
        <ul className="divide-y divide-line">{lines}</ul>
      ) : (
        <p className="py-3 text-muted text-sm">{empty}</p>
      )}
    </section>
  );
}

interface LineProps {
  title: string;
  badge?: string | null;
  about: string;
  note?: string | null;
  /**
   * Arrives ready to print, sign and unit included; Line does no arithmetic.
   */
  points: string;
  onPhoto?: () => void;
}

/**
 * Optional parts vanish when null, undefined or empty. The photo button depends on onPhoto alone,
 * which callers leave out for a record without a photo and for late arrivals.
 */
function Line({ title, badge, about, note, points, onPhoto }: LineProps) {
  return (
    <li className="flex min-h-11 items-start gap-3 py-2 text-sm">
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1 font-medium">
          {title}
          {badge && <Badge>{badge}</Badge>}
        </p>
        <p className="text-muted text-xs tabular-nums">{about}</p>
        {note && <p className="mt-0.5">{note}</p>}
        {onPhoto && (
          <Button size="sm" className="mt-1.5" onClick={onPhoto}>
            Lihat Bukti Foto
          </Button>
        )}
      </div>
      <span className="shrink-0 font-semibold tabular-nums">{points}</span>
    </li>
  );
}
