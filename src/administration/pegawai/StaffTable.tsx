/*
 * Lists the staff it is given, as table rows and, through the card renderer, in a more compact
 * form. Small builders turn a member into an action with label, icon and handler, and both layouts
 * draw on them, so an action reads the same in either. Nothing is changed here: every action hands
 * the member to a callback of the owner.
 */
import { Pencil, Pin, PinOff, Trash2, UserX } from 'lucide-react';
import { Person } from '@/ui/Person';
import { RowActions } from '@/ui/RowActions';
import { Table } from '@/ui/Table';
import { StaffStatus } from './StaffDetail';
import type { StaffMember } from './staffMember';

interface StaffTableProps {
  members: readonly StaffMember[];
  onOpen: (member: StaffMember) => void;
  onPin: (member: StaffMember) => void;
  onEdit: (member: StaffMember) => void;
  onRemove: (member: StaffMember) => void;
}

export function StaffTable({ members, onOpen, onPin, onEdit, onRemove }: StaffTableProps) {
  const edit = (member: StaffMember) => ({
    label: 'Edit Pegawai',
    icon: Pencil,
    onClick: () => onEdit(member),
  });
  // Both cases call the same callback; label and icon only announce what will happen. askAndRemove
  // chooses between deactivating and deleting by the same test for an explicit false, so the two
  // must change together or the button would promise something other than the question asks.
  const remove = (member: StaffMember) => ({
    ...(member.status_aktif === false
      ? { label: 'Hapus Permanen', icon: Trash2 }
      : { label: 'Nonaktifkan Pegawai', icon: UserX }),
    danger: true,
    onClick: () => onRemove(member),
  });
  // The label names what a click will do, not the present state: a pinned member gets the action
  // to unpin.
  const pin = (member: StaffMember) => ({
    ...(member.is_pinned
      ? { label: 'Lepaskan sematan', icon: PinOff }
      : { label: 'Sematkan ke atas', icon: Pin }),
    onClick: () => onPin(member),
  });
  // Profile and StaffStatus are used directly as cell functions because they take the member's
  // fields as their props. Profile is a const further down, which works because it is read only at
  // render time, after the module has loaded.
  return (
    <Table
      label="Pegawai"
      rows={members}
      rowKey={({ id }) => id}
      onRowClick={onOpen}
      columns={[
        { key: 'profil', title: 'Profil Pegawai', className: 'min-w-64', cell: Profile },
        {
          key: 'kontak',
          title: 'Kontak & Alamat',
          className: 'w-full max-w-0',
          // The address is cut to one line, so its full text also goes into the title; a null
          // address becomes undefined there and sets no title.
          cell: ({ no_hp, alamat }) => (
            <>
              {no_hp || '-'}
              <span className="block truncate text-muted text-xs" title={alamat ?? undefined}>
                {alamat || '-'}
              </span>
            </>
          ),
        },
        {
          key: 'jabatan',
          title: 'Jabatan',
          className: 'min-w-56 max-w-72',
          // A missing position prints '-', whereas a missing additional duty leaves out its whole
          // line.
          cell: ({ jabatan_struktural, mata_pelajaran }) => (
            <>
              {jabatan_struktural || '-'}
              {mata_pelajaran && (
                <span className="block truncate text-muted text-xs" title={mata_pelajaran}>
                  Tugas Tambahan: {mata_pelajaran}
                </span>
              )}
            </>
          ),
        },
        { key: 'status', title: 'Status', phone: 'side', cell: StaffStatus },
        {
          key: 'aksi',
          title: 'Aksi',
          phone: 'hide',
          // Pinning is offered in this column only; the card carries just edit and remove.
          cell: member => <RowActions actions={[pin(member), edit(member), remove(member)]} />,
        },
      ]}
      card={member => (
        <>
          <p className="pl-12 text-muted text-sm">
            {member.jabatan_struktural || '-'} · {member.no_hp || '-'}
          </p>
          <RowActions
            labelled
            actions={[edit(member), remove(member)]}
            className="-mx-4 relative mt-3 -mb-3"
          />
        </>
      )}
    />
  );
}

/**
 * The pin icon needs its label, since nothing else in this cell tells a screen reader that the
 * member is pinned.
 */
const Profile = ({ nama, nip_nik, jk, is_pinned }: StaffMember) => (
  <Person
    name={nama}
    note={
      <>
        NIK: {nip_nik || '-'} • {jk || '-'}
        {is_pinned && (
          <Pin
            aria-label="Disematkan"
            className="ml-1.5 inline size-3.5 fill-current align-[-2px] text-accent"
          />
        )}
      </>
    }
  />
);
