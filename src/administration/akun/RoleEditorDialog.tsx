/*
 * Lets the user pick the roles of one account and saves them through a FormPanel. Beside the
 * selection it keeps the account as last known to be stored; when a save finds that somebody else
 * changed it, both are replaced by the newer state, and the next save builds on that.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { ChangedMeanwhile } from '@/core/backend/writes';
import { isOwner, roleKeys, roleText } from '../staff/roleText';
import { saveAccountRoles } from './mutations';
import type { Account } from './queries';
import { RoleTiles } from './RoleTiles';

export interface AccountDialogProps {
  idSekolah: string;
  ownUsername: string;
  account: Account;
  isOpen: boolean;
  onClose: () => void;
}

/**
 * Drops the block mark, so the keys 'guru' and 'nonaktif' leave just 'guru'.
 */
const givenRoles = ({ role }: Account) => roleKeys(role).filter(key => key !== 'nonaktif');

export function RoleEditorDialog({ idSekolah, ownUsername, account, isOpen, onClose }: AccountDialogProps) {
  const { username } = account;
  const [stored, setStored] = useState(account);
  const [roles, setRoles] = useState(() => givenRoles(account));

  // Newer columns are laid over the known account, and the user's unsaved selection gives way to
  // the roles now stored. Throwing again keeps save from going on to its success message.
  function showNewState(error: unknown): never {
    if (error instanceof ChangedMeanwhile) {
      const now = { ...stored, ...error.now };
      setStored(now);
      setRoles(givenRoles(now));
    }
    throw error;
  }

  async function save() {
    if (roles.length === 0) {
      void dialogService.fire('Peringatan', 'Pilih minimal 1 peran (role).', 'warning');
      return;
    }
    if (username === ownUsername && !isOwner(roleText(roles))) {
      const text = 'Anda tidak dapat menghapus hak akses admin dari akun Anda sendiri.';
      void dialogService.fire('Ditolak', text, 'error');
      return;
    }
    // Passes stored, not the account prop: after a conflict the prop is out of date, and a second
    // try would start from old values.
    await saveAccountRoles(idSekolah, stored, roles).catch(showNewState);
    return { title: `Hak akses untuk @${username} berhasil diperbarui.` };
  }

  return (
    <FormPanel
      title="Kelola Hak Akses"
      open={isOpen}
      onClose={onClose}
      onSave={save}
      action="Simpan Hak Akses"
    >
      <p className="mb-4 text-sm">
        Pilih hak akses (role) untuk pengguna <b>@{username}</b>. Anda dapat memilih lebih dari satu
        (Multi-Role).
      </p>
      <RoleTiles label="Hak akses" roles={roles} onChange={setRoles} />
    </FormPanel>
  );
}
