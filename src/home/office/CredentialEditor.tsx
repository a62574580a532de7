/*
 * Lets a user set a new password in a form panel; the username is shown but locked. The typed
 * password stays in local state until save hands it to changeOwnPassword, and closing wipes it.
 */
import { Eye, EyeOff } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import type { SessionUser } from '@/core/session/sessionRecord';
import { IconButton } from '@/ui/IconButton';
import { TextField } from '@/ui/TextField';
import { changeOwnPassword } from './mutations';

interface CredentialEditorProps {
  record: SessionUser;
  open: boolean;
  onClose: () => void;
}

export function CredentialEditor({ record, open, onClose }: CredentialEditorProps) {
  const [password, setPassword] = useState('');
  const [isVisible, setVisible] = useState(false);

  // The form must be closed through this function, not through onClose directly. The state
  // outlives a mere change of open, so the old password, perhaps still visible, would be there at
  // the next opening.
  const close = () => {
    setPassword('');
    setVisible(false);
    onClose();
  };

  async function save() {
    // Stops before any change is sent and returns nothing, so no success message is handed to
    // FormPanel.
    if (!record.username) {
      void dialogService.fire('Error', 'Username tidak boleh kosong', 'error');
      return;
    }
    // An empty field means that the password stays as it is. If the change fails, the rejection
    // leaves save before the success message is returned.
    if (password) await changeOwnPassword(record, password);
    return { toast: false, title: 'Berhasil', text: 'Kredensial akun Anda berhasil diperbarui!' };
  }

  return (
    <FormPanel
      open={open}
      onClose={close}
      title="Ubah Kredensial"
      size="sm"
      onSave={save}
      action="Simpan Perubahan"
    >
      <div className="space-y-4">
        <TextField
          label="Username (Kredensial)"
          hint="Username kredensial tidak dapat diubah setelah dibuat."
          value={record.username}
          autoComplete="username"
          disabled
        />
        <TextField
          label="Password Baru (Opsional)"
          placeholder="Kosongkan jika tidak ingin mengubah password"
          type={isVisible ? 'text' : 'password'}
          autoComplete="new-password"
          value={password}
          onChange={setPassword}
          end={
            <IconButton
              icon={isVisible ? EyeOff : Eye}
              label={isVisible ? 'Sembunyikan password' : 'Tampilkan password'}
              onClick={() => setVisible(!isVisible)}
              className="size-9"
            />
          }
        />
      </div>
    </FormPanel>
  );
}
