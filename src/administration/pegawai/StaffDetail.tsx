/*
 * Shows one staff record read-only in a panel, with a button to edit it and one to close. It holds
 * no state: the caller keeps the member and the open flag, and both buttons only call back. The
 * status badge is exported because the staff table draws the same one, so panel and table agree on
 * its wording and colour.
 */
import { Pencil } from 'lucide-react';
import { spokenDay } from '@/core/lib/dates';
import { Avatar } from '@/ui/Avatar';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { Panel } from '@/ui/Panel';
import type { StaffMember } from './staffMember';

interface StaffDetailProps {
  member: StaffMember;
  isOpen: boolean;
  onClose: () => void;
  onEdit: () => void;
}

/**
 * Only an explicit false counts as inactive. A null or missing status_aktif reads as Aktif, the
 * same test that the form, the table and the removal apply.
 */
export const StaffStatus = ({ status_aktif }: Pick<StaffMember, 'status_aktif'>) => (
  <Badge tone={status_aktif === false ? 'neutral' : 'good'}>
    {status_aktif === false ? 'Non-Aktif' : 'Aktif'}
  </Badge>
);

/**
 * Without mata_pelajaran the list gets false in place of a pair, while an empty birthplace still
 * prints '-' before the comma.
 */
export function StaffDetail({ member, isOpen, onClose, onEdit }: StaffDetailProps) {
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      title="Detail Pegawai"
      footer={
        <>
          <Button icon={Pencil} onClick={onEdit}>
            Edit Data
          </Button>
          <Button onClick={onClose}>Tutup</Button>
        </>
      }
    >
      <div className="mb-4 flex items-center gap-4">
        <Avatar name={member.nama} size="lg" />
        <div className="min-w-0">
          <p className="font-semibold text-base">{member.nama}</p>
          <p className="text-muted text-sm">{member.jabatan_struktural || '-'}</p>
        </div>
      </div>
      <Facts
        facts={[
          ['NIP / NIK', member.nip_nik],
          ['Status Pegawai', <StaffStatus key="status" {...member} />],
          ['Jenis Kelamin', member.jk],
          ['Tanggal Masuk', spokenDay(member.tanggal_masuk)],
          ['Tempat, Tanggal Lahir', `${member.tempat_lahir || '-'}, ${spokenDay(member.tanggal_lahir)}`],
          ['No HP', member.no_hp],
          !!member.mata_pelajaran && ['Mata Pelajaran (Guru)', member.mata_pelajaran],
          ['Alamat Lengkap', member.alamat],
        ]}
      />
    </Panel>
  );
}
