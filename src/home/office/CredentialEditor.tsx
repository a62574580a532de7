import { Eye, EyeOff } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { IconButton } from '@/ui/IconButton';
import { SavePanel } from '@/ui/SavePanel';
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
  const [isSaving, setSaving] = useState(false);

  const close = () => {
    setPassword('');
    setVisible(false);
    onClose();
  };

  async function save() {
    if (isSaving) return;
    if (!record.username) {
      void dialogService.fire('Error', 'Username tidak boleh kosong', 'error');
      return;
    }
    setSaving(true);
    try {
      if (password) await changeOwnPassword(record, password);
      close();
      void dialogService.fire('Berhasil', 'Kredensial akun Anda berhasil diperbarui!', 'success');
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error), 'error');
    } finally {
      setSaving(false);
    }
  }

  return (
    <SavePanel
      open={open}
      onClose={close}
      title="Ubah Kredensial"
      size="sm"
      onSave={save}
      action="Simpan Perubahan"
      isSaving={isSaving}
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
    </SavePanel>
  );
}
