/*
 * Shows a class's leave requests in two tabs, those waiting for an answer and those already
 * decided. Both lists are split from the one query, so a request changes tabs when the query's
 * data shows its new status. Answers go through `approveParentRequest` and `rejectParentRequest`,
 * which run their own dialogs; the rows only block their buttons meanwhile. Each new reading of
 * the list is also handed to `followArrived`, which completes decisions whose reply was lost.
 * Proof photos from either tab open in one shared viewer.
 */
import { CircleCheck, Images } from 'lucide-react';
import { useEffect, useState } from 'react';
import { hybridOpenUrl } from '@/core/documents/hybridDownload';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Avatar } from '@/ui/Avatar';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { IconButton } from '@/ui/IconButton';
import { PhotoViewer } from '@/ui/PhotoViewer';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { type Column, Table } from '@/ui/Table';
import { isWaiting, type StudentPermit, useClassPermits } from '../queries';
import { formatDateIndo } from '../roomDates';
import { cleanPermitReason, extractProofUrl } from '../shared/permitReason';
import { approveParentRequest, categoryTone, followArrived, rejectParentRequest } from './decidePermit';

/**
 * Limits the rows of the history, not its count: with 40 decided requests the tab says (40) and
 * the table holds 15.
 */
const SHOWN_HISTORY = 15;
const TEACHER_DECIDES =
  'Izin dari orang tua wajib disetujui Wali Kelas sebelum diteruskan ke Meja Piket & Presensi.';

interface PermitPanelProps {
  teacher: SessionUser;
  kelas: string;
  note?: string;
}

/** Parents' leave requests that wait for an answer, and what became of the others. */
export function PermitPanel({ teacher, kelas, note = TEACHER_DECIDES }: PermitPanelProps) {
  const permits = useClassPermits(teacher.id_sekolah, kelas);
  const [tab, setTab] = useState<'pending' | 'riwayat'>('pending');
  // The photo on view; null closes the viewer. There is just one photo at a time, so its position
  // is 0 and any move requested by the viewer closes it.
  const [proof, setProof] = useState<{ src: string; title: string } | null>(null);
  // A decision whose reply got lost can be confirmed only by the list itself, so each new result
  // is checked. Until the first result this runs on an empty list and does nothing.
  useEffect(() => followArrived(permits.data ?? []), [permits.data]);
  const waiting = permits.data?.filter(isWaiting) ?? [];
  // The exact complement of `waiting`, so each request stands in one tab and never in both.
  const history = permits.data?.filter(permit => !isWaiting(permit)) ?? [];
  // Nobody knows the number before the list is read.
  const count = (list: StudentPermit[]) => (permits.data ? ` (${list.length})` : '');
  const showPermitProof = (src: string, nama: string | null) =>
    setProof({ src, title: `Surat Bukti Izin - ${nama ?? '-'}` });

  return (
    <Card
      id="tour-wali-izin"
      flush
      className="h-full"
      title={
        <>
          Persetujuan E-Dispensasi Ortu{' '}
          {waiting.length > 0 && <Badge tone="attention">{waiting.length} Menunggu</Badge>}
        </>
      }
      note={note}
    >
      <div className="px-4 pb-3 lg:px-5">
        <SegmentedControl
          label="Izin yang ditampilkan"
          options={[
            { value: 'pending', label: `Perlu Persetujuan${count(waiting)}` },
            { value: 'riwayat', label: `Riwayat Kelas${count(history)}` },
          ]}
          value={tab}
          onChange={setTab}
          className="max-sm:w-full max-sm:*:flex-1 max-sm:*:px-1.5! max-[380px]:*:text-xs!"
        />
      </div>
      <AsyncView query={permits} errorTitle="Permohonan izin belum bisa dimuat" isEmpty={() => false}>
        {() =>
          tab === 'riwayat' ? (
            <History permits={history} onProof={showPermitProof} />
          ) : waiting.length > 0 ? (
            <ul className="grid gap-px border-line border-t bg-line">
              {waiting.map(permit => (
                <Request key={permit.id} permit={permit} teacher={teacher} onProof={showPermitProof} />
              ))}
            </ul>
          ) : (
            !permits.isError && (
              <EmptyState
                icon={CircleCheck}
                title="Semua Pengajuan Telah Ditinjau"
                text={`Tidak ada permohonan izin orang tua yang tertunda untuk Kelas ${kelas}. Setiap ada pengajuan baru, Anda akan menerima pemberitahuan.`}
                className="py-6!"
              />
            )
          )
        }
      </AsyncView>
      <PhotoViewer
        photos={proof ? [proof] : []}
        at={proof ? 0 : null}
        onMove={() => setProof(null)}
        tools={
          proof && (
            <Button variant="light" onClick={() => void hybridOpenUrl(proof.src)}>
              Buka Gambar Asli
            </Button>
          )
        }
      />
    </Card>
  );
}

/**
 * The name is passed along with the address because the viewer's title shows whose letter it is; a
 * null name becomes '-'.
 */
type ShowProof = (src: string, nama: string | null) => void;

interface RequestProps {
  permit: StudentPermit;
  teacher: SessionUser;
  onProof: ShowProof;
}

/**
 * One waiting request with its two answers. The row doesn't remove itself after an answer: it goes
 * once the list that is read again no longer counts it as waiting.
 */
function Request({ permit, teacher, onProof }: RequestProps) {
  const { nama_siswa, nis, kelas, kategori_izin, tanggal, alasan } = permit;
  // Kept per row, so answering one request leaves the buttons of the others usable.
  const [isBusy, setBusy] = useState(false);
  // The proof's address is carried inside the reason text. That is why the text is shown through
  // `cleanPermitReason`, while the address is taken from the raw value.
  const proof = extractProofUrl(alasan);
  // Both answers fit this type: the third parameter of `rejectParentRequest` is optional and is
  // left out here, so its note starts empty.
  const answer = (decide: typeof approveParentRequest) => {
    setBusy(true);
    // The promise lasts as long as the dialogs, so the buttons stay disabled from the first
    // question to the result and a second click can't start a rival decision. `finally` frees them
    // after a cancel or a failure too, when the request stays in the list.
    void decide(permit, teacher).finally(() => setBusy(false));
  };
  return (
    <li className="bg-card px-4 py-3 lg:px-5">
      <div className="flex items-start gap-3">
        <Avatar name={nama_siswa || 'S'} />
        <div className="min-w-0 flex-1">
          <p className="font-medium leading-snug">{nama_siswa || '-'}</p>
          <p className="text-muted text-xs tabular-nums">
            NIS: {nis ?? '-'} • Kelas {kelas}
          </p>
        </div>
        <Badge tone={categoryTone(kategori_izin)}>{kategori_izin || 'Izin'}</Badge>
      </div>
      <p className="mt-2 text-sm">
        <span className="text-muted">Tanggal Izin:</span> {formatDateIndo(tanggal, true)}
      </p>
      <p className="mt-1 text-muted text-xs">Alasan dari Orang Tua:</p>
      <p className="break-words text-sm italic">"{cleanPermitReason(alasan)}"</p>
      <div className="mt-3 flex flex-wrap items-center justify-end gap-3">
        {proof && (
          <Button
            variant="ghost"
            icon={Images}
            className="mr-auto -ml-2 px-2!"
            onClick={() => onProof(proof, nama_siswa)}
          >
            Lihat Surat / Bukti Foto
          </Button>
        )}
        <div className="flex gap-3 max-sm:w-full">
          <Button disabled={isBusy} onClick={() => answer(rejectParentRequest)} className="max-sm:flex-1">
            Tolak
          </Button>
          <Button
            variant="primary"
            disabled={isBusy}
            onClick={() => answer(approveParentRequest)}
            className="max-sm:flex-2"
          >
            Setujui Izin
          </Button>
        </div>
      </div>
    </li>
  );
}

/**
 * A status not listed here looks up as undefined, so its badge is given no tone; its text is shown
 * as it stands.
 */
const STATUS_TONE: Record<string, 'good' | 'trouble'> = {
  Disetujui: 'good',
  'Disetujui Piket': 'good',
  Ditolak: 'trouble',
};

/**
 * The decided requests, as table rows or as cards built from the same data. An empty history
 * returns early with a sentence in place of a table.
 */
function History({ permits, onProof }: { permits: readonly StudentPermit[]; onProof: ShowProof }) {
  if (permits.length === 0)
    return <p className="px-4 pb-5 text-muted text-sm lg:px-5">Belum ada riwayat izin siswa di kelas ini.</p>;
  // Shared by the table's last column and the card, so both decide in the same way whether there
  // is a proof to open. Without one it returns the falsy value it got and no button.
  const proofButton = ({ alasan, nama_siswa }: StudentPermit) => {
    const proof = extractProofUrl(alasan);
    return (
      proof && (
        <IconButton
          icon={Images}
          size="sm"
          label="Lihat Bukti Foto"
          onClick={() => onProof(proof, nama_siswa)}
        />
      )
    );
  };
  const columns: Column<StudentPermit>[] = [
    {
      key: 'tanggal',
      title: 'TANGGAL',
      cell: ({ tanggal }) => formatDateIndo(tanggal),
      className: 'whitespace-nowrap font-normal',
    },
    {
      key: 'siswa',
      title: 'SISWA',
      phone: 'title',
      cell: ({ nama_siswa, nis }) => (
        <>
          {nama_siswa}
          <span className="block font-normal text-muted text-xs">NIS: {nis}</span>
        </>
      ),
    },
    {
      key: 'jenis',
      title: 'JENIS',
      cell: ({ kategori_izin }) => (
        <Badge tone={categoryTone(kategori_izin)}>{kategori_izin || 'Izin'}</Badge>
      ),
    },
    {
      key: 'status',
      title: 'STATUS',
      phone: 'side',
      cell: ({ status }) => <Badge tone={STATUS_TONE[status]}>{status}</Badge>,
    },
    {
      key: 'keterangan',
      title: 'KETERANGAN',
      cell: ({ alasan }) => {
        // The cell cuts the text after two lines, so the full reason is also given as the title
        // that appears on hovering.
        const reason = cleanPermitReason(alasan);
        return (
          <span title={reason} className="line-clamp-2 min-w-36">
            {reason}
          </span>
        );
      },
    },
    {
      key: 'bukti',
      title: 'BUKTI',
      // `??` puts the dash only where the result is null or undefined.
      cell: permit => proofButton(permit) ?? '-',
    },
  ];
  // The slice takes the first rows in the order the query gave them; nothing is sorted here, so
  // which requests count as the latest depends on that order.
  return (
    <Table
      label="Riwayat izin kelas"
      columns={columns}
      rows={permits.slice(0, SHOWN_HISTORY)}
      rowKey={({ id }) => id}
      card={permit => (
        <div className="mt-1 flex items-center gap-2 text-sm">
          <p className="min-w-0 flex-1">
            {formatDateIndo(permit.tanggal)} • {permit.kategori_izin || 'Izin'}
            <span className="line-clamp-1 text-muted">{cleanPermitReason(permit.alasan)}</span>
          </p>
          {proofButton(permit)}
        </div>
      )}
      className="border-line border-t lg:max-h-86"
    />
  );
}
