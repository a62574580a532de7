/*
 * Collects the data of a new or existing staff member and saves it through the mutations. Typed
 * values gather in one draft, while the wish for a login lives apart from it in username. Saving
 * first turns on the messages for required fields and stops before any write if one is empty.
 * After that it either updates the member, or adds the record and then, if asked for, the login.
 * The dialog options it returns carry the outcome back to FormPanel.
 */
import { useState } from 'react';
import type { DialogOptions } from '@/core/app/dialogStore';
import { FormPanel } from '@/core/app/FormPanel';
import { useNewEntry } from '@/core/backend/writes';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Checkbox } from '@/ui/Checkbox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { DateField } from '@/ui/DateField';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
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

/** What is typed as text. */
type TextKey = Exclude<keyof StaffDraft, 'jk' | 'status_aktif'>;

export function StaffForm({ user, member, initialPassword, isOpen, onClose }: StaffFormProps) {
  // The initialiser runs once per mount, so a later change of the member prop does not refill the
  // draft. To edit somebody else the form has to be mounted anew, for instance under another key.
  const [draft, setDraft] = useState<StaffDraft>(() => (member ? staffDraft(member) : NEW_MEMBER));
  /** Null while nobody asked for a login. */
  const [username, setUsername] = useState<string | null>(null);
  // Turns true at the first attempt to save and stays so. Required fields therefore show no error
  // on a fresh form, and afterwards each error comes and goes as its field is emptied or filled.
  const [isChecked, setChecked] = useState(false);
  // The id of a new record is chosen on this side and handed to addStaffMember with the data.
  const entryOf = useNewEntry();
  // Merges into the current state and not into the draft of this render, so two changes made
  // before the next render both survive.
  const set = (change: Partial<StaffDraft>) => setDraft(current => ({ ...current, ...change }));
  // Null and pure whitespace count as missing alike: '  ' trims to '' and is reported.
  const isMissing = (value: string | null) => isChecked && !value?.trim();
  // Builds the shared props for one draft key, so value, error and change handler cannot point at
  // different keys. A null in the draft is shown as '' to keep the input controlled; once edited
  // and cleared, the field leaves '' in the draft, not null.
  const field = (key: TextKey, required = false) => ({
    required,
    value: draft[key] ?? '',
    error: required && isMissing(draft[key]) ? 'Wajib diisi.' : undefined,
    onChange: (value: string) => set({ [key]: value }),
  });

  // Undefined comes back only when a required value is missing. An error from writing the record
  // is not caught here and rejects the promise, so FormPanel has to deal with it.
  async function saveStaff(): Promise<DialogOptions | undefined> {
    setChecked(true);
    // Tests the values directly because isChecked, set a line earlier, still has its old value
    // during this run. A username of '' means the login box is ticked but nothing is typed, which
    // blocks the save; null means that no login is wanted and passes.
    if (!draft.nama.trim() || !draft.nip_nik?.trim() || username === '') return;
    if (member) {
      // An empty string means there is nothing to tell about the account, and the plain success
      // message is used.
      const login = await updateStaffMember(member, draft);
      const text = 'Data pegawai berhasil diperbarui!';
      // Somebody has to act on it: it must not vanish by itself.
      if (login) return { toast: false, title: 'Berhasil!', text: `${text} ${login}` };
      return { title: 'Berhasil!', text };
    }
    // The record has to be stored first: if this throws, no login is attempted, so no account is
    // made for somebody without a record.
    await addStaffMember(user.id_sekolah, draft, entryOf().id);
    if (!username) return { title: 'Berhasil!', text: 'Pegawai baru berhasil ditambahkan!' };
    // A failed login comes back as isMade false and not as an exception. The record is already
    // stored by then, and a thrown error would be worded as if saving the data had failed.
    const { isMade, message: text } = await addStaffLogin(user.id_sekolah, draft, username, user.role);
    if (isMade) return { toast: false, title: 'Berhasil!', text };
    return { toast: false, title: 'Perhatian', text, icon: 'warning' };
  }

  // The login part appears for new members only, and its box is disabled while initialPassword is
  // null. Ticking it sets username to '', which opens the text field; unticking sets null again
  // and drops what was typed. The status box shows an unset status_aktif as ticked.
  return (
    <FormPanel
      title={member ? 'Edit Data Pegawai' : 'Tambah Pegawai Baru'}
      size="lg"
      open={isOpen}
      onClose={onClose}
      onSave={saveStaff}
      reason={message => `Gagal menyimpan data: ${message}`}
      action="Simpan Data"
    >
      <div className="grid gap-4 sm:grid-cols-2">
        <TextField
          label="Nama Lengkap"
          placeholder="Masukkan nama lengkap"
          {...field('nama', true)}
          className="sm:col-span-2"
        />
        <TextField
          label="NIP / NIK"
          inputMode="numeric"
          placeholder="Masukkan NIP atau NIK"
          {...field('nip_nik', true)}
        />
        <CustomDropdown
          label="Jenis Kelamin"
          options={['Laki-laki', 'Perempuan']}
          value={genderWord(draft.jk)}
          onChange={jk => set({ jk })}
        />
        <TextField label="Tempat Lahir" placeholder="Kota kelahiran" {...field('tempat_lahir')} />
        <DateField label="Tanggal Lahir" {...field('tanggal_lahir')} />
        <TextField
          label="Jabatan Struktural"
          placeholder="Contoh: Satpam, Kebersihan"
          {...field('jabatan_struktural')}
        />
        <TextField
          label="Tugas Tambahan (Opsional)"
          placeholder="Contoh: Kepala Lab, Pembina Ekskul"
          hint="*Beban mengajar akademik diatur terpusat melalui Manajemen Akses Login (Data Akun)."
          {...field('mata_pelajaran')}
        />
        <TextField label="Nomor HP" type="tel" placeholder="08..." {...field('no_hp')} />
        <DateField label="Tanggal Masuk" {...field('tanggal_masuk')} />
        <TextArea
          label="Alamat Lengkap"
          rows={3}
          placeholder="Masukkan alamat domisili"
          {...field('alamat')}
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
                error={isMissing(username) ? 'Wajib diisi.' : undefined}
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
    </FormPanel>
  );
}
