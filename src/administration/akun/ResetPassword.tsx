/*
 * Asks for a new password for one account and stores it, on a Panel that it runs by itself. A
 * submit checks the length, saves through useSaving, and only after success closes the panel and
 * shows a toast.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { Panel } from '@/ui/Panel';
import { useSaving } from '../carryOut';
import { SHORTEST_PASSWORD } from './accountDraft';
import { resetAccountPassword } from './mutations';
import { PasswordField } from './PasswordField';
import type { AccountDialogProps } from './RoleEditor';

export function ResetPassword({
  account: { username },
  isOpen,
  onClose,
}: Pick<AccountDialogProps, 'account' | 'isOpen' | 'onClose'>) {
  const [password, setPassword] = useState('');
  const [problem, setProblem] = useState('');
  // While a save runs, the panel can't be dismissed and the cancel button is locked.
  const [isSaving, saving] = useSaving();

  async function save() {
    // Counts the characters as typed, spaces included. The text spells out its number, so it has
    // to change along with the constant.
    if (password.length < SHORTEST_PASSWORD) {
      setProblem('Password minimal 6 karakter.');
      return;
    }
    // A falsy result ends here, which leaves the panel open with the password still typed in.
    if (!(await saving(() => resetAccountPassword(username, password)))) return;
    onClose();
    dialogService.toast('Berhasil!', 'success', 'Password berhasil direset.');
  }

  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      title="Reset Password"
      size="sm"
      dismissible={!isSaving}
      onSubmit={save}
      footer={
        <>
          <Button disabled={isSaving} onClick={onClose}>
            Batal
          </Button>
          <Button type="submit" variant="primary" busy={isSaving}>
            Ganti Password
          </Button>
        </>
      }
    >
      <Facts facts={[['Akun Target', `@${username}`]]} className="mb-4" />
      <PasswordField
        label="Password Baru"
        required
        placeholder="Minimal 6 karakter"
        value={password}
        error={problem}
        onChange={next => {
          setPassword(next);
          // The complaint concerned the old text, so it goes with the first change.
          setProblem('');
        }}
      />
    </Panel>
  );
}
