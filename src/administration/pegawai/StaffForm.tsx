import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { DateField } from '@/ui/DateField';
import { Panel } from '@/ui/Panel';
import { Select } from '@/ui/Select';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { useSaving } from '../carryOut';
import { NO_INITIAL_PASSWORD, typedUsername } from '../staff/newLogin';
import { addStaffLogin, addStaffMember, updateStaffMember } from './mutations';
import { genderWord, NEW_MEMBER, type StaffDraft, type StaffMember, staffDraft } from './staffMember';

interface StaffFormProps {
  user: SessionUser;
  /** Null for somebody new. */
  member: StaffMember | null;
  /** The first password of new logins; null when the operator has set none. */
  initialPassword: string | null;
  isOpen: boolean;
  onClose: () => void;
}

export function StaffForm({ user, member, initialPassword, isOpen, onClose }: StaffFormProps) {
  const [draft, setDraft] = useState<StaffDraft>(() => (member ? staffDraft(member) : NEW_MEMBER));
  /** Null while nobody asked for a login. */
  const [username, setUsername] = useState<string | null>(null);
  const [isChecked, setChecked] = useState(false);
  const [isSaving, saving] = useSaving(message => `Gagal menyimpan data: ${message}`);
  const set = (change: Partial<StaffDraft>) => setDraft(current => ({ ...current, ...change }));
  const missing = (value: string | null) => (isChecked && !value?.trim() ? 'Wajib diisi.' : undefined);

  async function save() {
    setChecked(true);
    if (!draft.nama.trim() || !draft.nip_nik?.trim() || username === '') return;
    const isSaved = await saving(async () => {
      if (member) {
        await updateStaffMember(member, draft);
        dialogService.toast('Berhasil!', 'success', 'Data pegawai berhasil diperbarui!');
        return;
      }
      await addStaffMember(user.id_sekolah, draft);
      if (!username) {
        dialogService.toast('Berhasil!', 'success', 'Pegawai baru berhasil ditambahkan!');
        return;
      }
      const { isMade, message } = await addStaffLogin(user.id_sekolah, draft, username, user.role);
      // Somebody has to act on it: it must not vanish by itself.
      void dialogService.fire(isMade ? 'Berhasil!' : 'Perhatian', message, isMade ? 'success' : 'warning');
    });
    if (isSaved) onClose();
  }

  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      title={member ? 'Edit Data Pegawai' : 'Tambah Pegawai Baru'}
      size="lg"
      dismissible={!isSaving}
      onSubmit={save}
      footer={
        <>
          <Button disabled={isSaving} onClick={onClose}>
            Batal
          </Button>
          <Button type="submit" variant="primary" busy={isSaving}>
            {isSaving ? 'Menyimpan...' : 'Simpan Data'}
          </Button>
        </>
      }
    >
      <div className="grid gap-4 sm:grid-cols-2">
        <TextField
          label="Nama Lengkap"
          required
          placeholder="Masukkan nama lengkap"
          value={draft.nama}
          error={missing(draft.nama)}
          onChange={nama => set({ nama })}
          className="sm:col-span-2"
        />
        <TextField
          label="NIP / NIK"
          required
          inputMode="numeric"
          placeholder="Masukkan NIP atau NIK"
          value={draft.nip_nik ?? ''}
          error={missing(draft.nip_nik)}
          onChange={nip_nik => set({ nip_nik })}
        />
        <Select
          label="Jenis Kelamin"
          options={['Laki-laki', 'Perempuan']}
          value={genderWord(draft.jk)}
          onChange={jk => set({ jk })}
        />
        <TextField
          label="Tempat Lahir"
          placeholder="Kota kelahiran"
          value={draft.tempat_lahir ?? ''}
          onChange={tempat_lahir => set({ tempat_lahir })}
        />
        <DateField
          label="Tanggal Lahir"
          value={draft.tanggal_lahir ?? ''}
          onChange={tanggal_lahir => set({ tanggal_lahir })}
        />
        <TextField
          label="Jabatan Struktural"
          placeholder="Contoh: Satpam, Kebersihan"
          value={draft.jabatan_struktural ?? ''}
          onChange={jabatan_struktural => set({ jabatan_struktural })}
        />
        <TextField
          label="Tugas Tambahan (Opsional)"
          placeholder="Contoh: Kepala Lab, Pembina Ekskul"
          hint="*Beban mengajar akademik diatur terpusat melalui Manajemen Akses Login (Data Akun)."
          value={draft.mata_pelajaran ?? ''}
          onChange={mata_pelajaran => set({ mata_pelajaran })}
        />
        <TextField
          label="Nomor HP"
          type="tel"
          placeholder="08..."
          value={draft.no_hp ?? ''}
          onChange={no_hp => set({ no_hp })}
        />
        <DateField
          label="Tanggal Masuk"
          value={draft.tanggal_masuk ?? ''}
          onChange={tanggal_masuk => set({ tanggal_masuk })}
        />
        <TextArea
          label="Alamat Lengkap"
          rows={3}
          placeholder="Masukkan alamat domisili"
          value={draft.alamat ?? ''}
          onChange={alamat => set({ alamat })}
          className="sm:col-span-2"
        />
        <Checkbox
          label="Status Pegawai Aktif"
          checked={draft.status_aktif !== false}
          onChange={status_aktif => set({ status_aktif })}
        />
        {!member && (
          <div>
            <Checkbox
              label="Sekaligus Buat Akses Login?"
              checked={username !== null}
              disabled={initialPassword === null}
              hint={initialPassword === null && NO_INITIAL_PASSWORD}
              onChange={isWanted => setUsername(isWanted ? '' : null)}
            />
            {username !== null && (
              <TextField
                label="Username Baru"
                required
                start="@"
                placeholder="Contoh: pak_budi"
                autoCapitalize="none"
                autoComplete="off"
                spellCheck={false}
                value={username}
                error={missing(username)}
                onChange={text => setUsername(typedUsername(text))}
                hint={
                  <>
                    *Gunakan nama panggilan yang mudah diingat (tanpa spasi). Password otomatis diatur ke{' '}
                    <b>{initialPassword}</b>.
                  </>
                }
              />
            )}
          </div>
        )}
      </div>
    </Panel>
  );
}
