/*
 * Shows one damage report in a panel and, until it is finished, lets the user move it on. The
 * footer's buttons, the note and the photo meet in move, which hands them to
 * updateDamageReportStatus and closes the panel only after a success. The ticket comes in as a
 * prop and is not changed here; the state holds just the unsaved draft and whether a save is
 * running. Picture shows the report's photo and the one of the repair, each with a viewer of its
 * own.
 */
import { useState } from 'react';
import { useSaving } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { FormSection } from '@/ui/FormSection';
import { Panel } from '@/ui/Panel';
import { PhotoViewer } from '@/ui/PhotoViewer';
import { TextArea } from '@/ui/TextArea';
import { type DamageReport, showTitle } from '../assets/assets';
import { momentText } from '../moments';
import { PhotoField } from './PhotoField';
import { type TicketAction, updateDamageReportStatus } from './tickets';
import { levelLabel } from './words';

/**
 * Words for the toast after a move. As a Record it must name each TicketAction, so a new action
 * does not compile without its word.
 */
const DONE: Record<TicketAction, string> = { diproses: 'Sedang Diproses', selesai: 'Selesai' };

interface TicketDetailProps {
  ticket: DamageReport;
  user: SessionUser;
  onClose: () => void;
}

/** One report: what is broken comes first, then what is done about it. */
export function TicketDetail({ ticket, user, onClose }: TicketDetailProps) {
  const { status, foto_url, foto_proses_url, catatan_proses, nama_petugas_proses, processed_at } = ticket;
  // True for pending and diproses. A finished ticket loses both the footer and the fields for the
  // follow-up.
  const isOpen = status !== 'selesai';
  // Starts from the stored note because the update writes the note whole: with an empty start,
  // going from diproses to selesai would wipe what was written at the first step.
  const [note, setNote] = useState(catatan_proses ?? '');
  // Holds a newly picked photo only. While it is null, the update leaves the stored
  // foto_proses_url as it is.
  const [photo, setPhoto] = useState<File | null>(null);
  const [isSaving, saving] = useSaving();

  async function move(action: TicketAction) {
    const change = { id: ticket.id, action, note, photo };
    // A falsy answer ends the move here, so the panel stays open with the note and photo still in
    // it for another try.
    if (!(await saving(() => updateDamageReportStatus(user, change)))) return;
    dialogService.toast('Berhasil', 'success', `Laporan ditandai "${DONE[action]}"`);
    onClose();
  }

  // A pending ticket offers both steps, one in diproses only the last. The history needs a note or
  // an officer's name to appear, and the photo of the repair shows only inside it.
  return (
    <Panel
      open
      onClose={onClose}
      dismissible={!isSaving}
      toFill
      title="Detail Laporan"
      note="Tiket kerusakan inventaris"
      footer={
        isOpen && (
          <>
            {status === 'pending' && (
              <Button disabled={isSaving} onClick={() => void move('diproses')}>
                Tandai Diproses
              </Button>
            )}
            <Button variant="primary" busy={isSaving} onClick={() => void move('selesai')}>
              Tandai Selesai
            </Button>
          </>
        )
      }
    >
      <FormSection title="Informasi Aset" columns={1}>
        <Facts
          facts={[
            ['Nama Aset', ticket.nama_aset],
            ['Kode', ticket.kode_inventaris],
            ['Lokasi', ticket.lokasi_kerusakan],
            ['Tingkat', levelLabel(ticket.tingkat_kerusakan)],
            ['Deskripsi', ticket.deskripsi_kerusakan],
          ]}
        />
        {foto_url && <Picture src={foto_url} title="Foto Kerusakan" />}
      </FormSection>
      <FormSection title="Informasi Pelapor" columns={1}>
        <Facts
          layout="grid"
          facts={[
            ['Nama', ticket.nama_pelapor],
            ['Role', showTitle(ticket.role_pelapor)],
            ['Waktu Laporan', momentText(ticket.created_at)],
          ]}
        />
      </FormSection>
      {isOpen && (
        <FormSection title="Tindak Lanjut" columns={1}>
          <TextArea
            label="Catatan Proses"
            placeholder="Contoh: Teknisi sudah datang, sparepart dipesan, estimasi selesai 3 hari..."
            value={note}
            onChange={setNote}
          />
          <PhotoField label="Foto Proses / Hasil" value={photo} onChange={setPhoto} />
        </FormSection>
      )}
      {(catatan_proses || nama_petugas_proses) && (
        <FormSection title="Riwayat Proses" columns={1}>
          <Facts
            facts={[
              ['Diproses Oleh', nama_petugas_proses],
              !!processed_at && ['Waktu', momentText(processed_at)],
              !!catatan_proses && ['Catatan', catatan_proses],
            ]}
          />
          {foto_proses_url && <Picture src={foto_proses_url} title="Foto Proses / Hasil" />}
        </FormSection>
      )}
    </Panel>
  );
}

/** A photo in the width of the panel; a tap shows it whole. */
function Picture({ src, title }: { src: string; title: string }) {
  // Index into the viewer's list, which holds just this one photo: null until a tap sets it to 0.
  const [at, setAt] = useState<number | null>(null);
  return (
    <figure>
      <figcaption className="mb-1.5 font-medium text-sm">{title}</figcaption>
      <button type="button" onClick={() => setAt(0)} className="block w-full overflow-hidden rounded-card">
        <img src={src} alt={title} className="h-56 w-full bg-sunken object-cover" />
      </button>
      <PhotoViewer photos={[{ src, title }]} at={at} onMove={setAt} />
    </figure>
  );
}
