/*
 * Asks for a new password for one account inside a FormPanel, which receives the saving step as
 * onSave. Here save only checks, stores and reports: it resolves to a success message, or to
 * nothing when the password is too short.
 */
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { SHORTEST_PASSWORD } from '@/core/session/password';
import { Facts } from '@/ui/Facts';
import { resetAccountPassword } from './mutations';
import { PasswordField } from './PasswordField';
import type { AccountDialogProps } from './RoleEditorDialog';

export function ResetPasswordDialog({
  account: { username },
  isOpen,
  onClose,
}: Pick<AccountDialogProps, 'account' | 'isOpen' | 'onClose'>) {
  const [password, setPassword] = useState('');
  const [problem, setProblem] = useState('');

  async function save() {
    // Stops before anything is sent and shows the reason at the field itself.
    if (password.length < SHORTEST_PASSWORD) {
      setProblem('Password minimal 6 karakter.');
      return;
    }
    // Not caught here, so a failure rejects save and the success message is never returned.
    await resetAccountPassword(username, password);
    return { title: 'Berhasil!', text: 'Password berhasil direset.' };
  }

  return (
    <FormPanel
      title="Reset Password"
      size="sm"
      open={isOpen}
      onClose={onClose}
      onSave={save}
      action="Ganti Password"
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
          setProblem('');
        }}
      />
    </FormPanel>
  );
}
