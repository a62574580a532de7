/*
 * Lets the user pick the roles of one account on a Panel, starting from those it holds. The choice
 * lives in local state until submit, where save first turns away an empty selection and one that
 * would take the user's own access.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { useSaving } from '../carryOut';
import { reachesAllSchools, roleKeys, roleText } from '../staff/roleText';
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

export function RoleEditor({ idSekolah, ownUsername, account, isOpen, onClose }: AccountDialogProps) {
  const { username } = account;
  // Runs on the first render only, so later changes to the account don't overwrite the selection.
  // The key 'nonaktif' marks a block and isn't a role to pick, so it is left out.
  const [roles, setRoles] = useState(() => roleKeys(account.role).filter(key => key !== 'nonaktif'));
  const [isSaving, saving] = useSaving();

  async function save() {
    if (roles.length === 0) {
      void dialogService.fire('Peringatan', 'Pilih minimal 1 peran (role).', 'warning');
      return;
    }
    // Only the user's own account is held to this. The test looks at the new selection, turned
    // into role text, and not at the roles held so far.
    if (username === ownUsername && !reachesAllSchools(roleText(roles))) {
      const text = 'Anda tidak dapat menghapus hak akses admin dari akun Anda sendiri.';
      void dialogService.fire('Ditolak', text, 'error');
      return;
    }
    if (!(await saving(() => saveAccountRoles(idSekolah, username, roles)))) return;
    onClose();
    dialogService.toast(`Hak akses untuk @${username} berhasil diperbarui.`);
  }

  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      title="Kelola Hak Akses"
      dismissible={!isSaving}
      onSubmit={save}
      footer={
        <>
          <Button disabled={isSaving} onClick={onClose}>
            Batal
          </Button>
          <Button type="submit" variant="primary" busy={isSaving}>
            Simpan Hak Akses
          </Button>
        </>
      }
    >
      <p className="mb-4 text-sm">
        Pilih hak akses (role) untuk pengguna <b>@{username}</b>. Anda dapat memilih lebih dari satu
        (Multi-Role).
      </p>
      <RoleTiles label="Hak akses" roles={roles} onChange={setRoles} />
    </Panel>
  );
}
