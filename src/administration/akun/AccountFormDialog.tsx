/*
 * Creates a login for a staff member or edits an existing one. `AccountFormDialog` holds a single
 * draft; the parts below it receive values from that draft and hand back partial changes, which
 * are merged into it. Saving checks the draft, writes the account together with the state it was
 * based on, and for an existing account sets a typed password last. When somebody else changed the
 * account meanwhile, the newer state is worked into the draft and the error is still passed on.
 */
import { useQuery } from '@tanstack/react-query';
import { Dices } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { ChangedMeanwhile } from '@/core/backend/writes';
import { leadersOf } from '@/core/lib/homeroom';
import { schoolClasses } from '@/core/lib/kelasUtils';
import { Button } from '@/ui/Button';
import { Combobox } from '@/ui/Combobox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { FormSection } from '@/ui/FormSection';
import { isUnread } from '@/ui/isUnread';
import { Notice } from '@/ui/Notice';
import { RetryLine } from '@/ui/RetryLine';
import { TextField } from '@/ui/TextField';
import { NO_INITIAL_PASSWORD, typedUsername } from '../staff/newLogin';
import {
  type AccountForm,
  draftOf,
  draftProblem,
  generateRandomPassword,
  newAccount,
  withNewState,
} from './accountForm';
import { resetAccountPassword, saveAccount } from './mutations';
import { PasswordField } from './PasswordField';
import { type Account, colleagues, loadStaffWithoutAccount } from './queries';
import { RoleTiles } from './RoleTiles';
import { isTeacher } from './roles';
import { SubjectClassesEditor } from './SubjectClassesEditor';
import { homeroomIn, listHomeroomChoices } from './teaching';

/**
 * `account` and `initialPassword` are read into state at the first mount only; to show another
 * account, the dialog has to be mounted anew, for example with another key.
 */
interface AccountFormProps {
  idSekolah: string;
  /** The first password of new accounts; null when the operator has set none. */
  initialPassword: string | null;
  /** Null for a new one. */
  account: Account | null;
  isOpen: boolean;
  onClose: () => void;
}

export function AccountFormDialog({
  idSekolah,
  initialPassword,
  account,
  isOpen,
  onClose,
}: AccountFormProps) {
  // The account as the backend last gave it, kept apart from the draft so that a save can tell
  // what the typing started from.
  const [stored, setStored] = useState(account);
  const [draft, setDraft] = useState(() => (account ? draftOf(account) : newAccount(initialPassword ?? '')));
  // Merges into the latest draft rather than that of this render, so two changes made in one go
  // both stay.
  const set = (change: Partial<AccountForm>) => setDraft(current => ({ ...current, ...change }));

  // Handles a refused save. `withNewState` gets the typed draft with the old and the new state,
  // and the next save then goes out with the new one.
  function showNewState(error: unknown): never {
    if (stored && error instanceof ChangedMeanwhile) {
      // Laid over the known state, so fields that the error doesn't carry keep their value.
      const now = { ...stored, ...error.now };
      setStored(now);
      setDraft(current => withNewState(current, stored, now));
    }
    // Thrown in either case: if it returned, `save` would go on to set the password and report
    // success.
    throw error;
  }

  async function save() {
    // A draft with a problem ends here, before anything is written and without the success
    // message.
    const problem = draftProblem(draft, !account);
    if (problem) {
      void dialogService.fire('Peringatan', problem, 'warning');
      return;
    }
    const now = await saveAccount(idSekolah, draft, stored).catch(showNewState);
    if (stored) {
      // Comes before the password: should the reset fail, a second try starts from what was just
      // written, not from the state before it.
      setStored({ ...stored, ...now });
      // Last: a refused change must not leave a new password behind.
      if (draft.password) await resetAccountPassword(draft.username, draft.password);
    }
    return { title: 'Berhasil!', text: 'Data kredensial berhasil disimpan.' };
  }

  return (
    <FormPanel
      title={account ? 'Edit Kredensial' : 'Buat Kredensial Baru'}
      size="lg"
      open={isOpen}
      onClose={onClose}
      onSave={save}
      action={account ? 'Simpan Perubahan' : 'Buat Akun'}
    >
      <FormSection title="Data Pengguna">
        {account ? (
          <TextField
            label="Pegawai"
            readOnly
            value={/^\d+$/.test(draft.nip_nik) ? `${draft.nama} (NIK: ${draft.nip_nik})` : draft.nama}
            className="sm:col-span-2"
          />
        ) : (
          <StaffField idSekolah={idSekolah} value={draft.nip_nik} onChange={set} />
        )}
        <TextField
          label="Username Kredensial"
          required
          start="@"
          readOnly={Boolean(account)}
          placeholder="siti_rahma"
          autoCapitalize="none"
          autoComplete="off"
          spellCheck={false}
          value={draft.username}
          onChange={text => set({ username: typedUsername(text) })}
          hint={
            account
              ? 'Username kredensial tidak dapat diubah setelah dibuat.'
              : 'Username default menggunakan NIP/NIK, tapi Anda bisa menggantinya jika perlu.'
          }
        />
        <NewPassword isNew={!account} value={draft.password} onChange={password => set({ password })} />
        {!account && initialPassword === null && (
          <Notice tone="attention" className="sm:col-span-2">
            {NO_INITIAL_PASSWORD}
          </Notice>
        )}
      </FormSection>
      <FormSection title="Hak Akses" columns={1}>
        <RoleTiles
          label="Pilih Hak Akses (Multi-Role)"
          roles={draft.roles}
          onChange={roles => set({ roles })}
        />
      </FormSection>
      {isTeacher(draft.roles) && (
        <TeachingFields idSekolah={idSekolah} draft={draft} edited={account?.username} onChange={set} />
      )}
    </FormPanel>
  );
}

/**
 * A part names only the fields that it changes; the rest of the draft stays.
 */
interface PartProps {
  idSekolah: string;
  onChange: (change: Partial<AccountForm>) => void;
}

function StaffField({ idSekolah, value, onChange }: PartProps & { value: string }) {
  const query = useQuery(loadStaffWithoutAccount(idSekolah));
  // Also empty while loading or after a failure. That is why the hint asks `query.data` itself: it
  // must say that nobody is left only after an answer that is really empty.
  const staff = query.data ?? [];
  return (
    <div className="sm:col-span-2">
      <Combobox
        label="Pilih Pegawai"
        required
        placeholder="-- Pilih Pegawai Tanpa Akun --"
        hint={
          query.data?.length === 0
            ? 'Tidak ada pegawai tanpa akun. Isi pegawai baru lebih dahulu di "Data Pegawai".'
            : undefined
        }
        options={staff.map(({ nip_nik, nama }) => ({ value: nip_nik!, label: `${nama} (NIK: ${nip_nik})` }))}
        value={value || null}
        onChange={nip_nik => {
          // Choosing 12345 puts 12345 into both `nip_nik` and `username`, in place of a username
          // typed before, and takes name and homeroom from the record. A cleared choice gives null
          // here and empties them.
          const member = staff.find(one => one.nip_nik === nip_nik);
          onChange({
            nip_nik: nip_nik ?? '',
            username: nip_nik ?? '',
            nama: member?.nama ?? '',
            // Left empty, it would be taken from his record, too.
            wali_kelas: homeroomIn(member?.mata_pelajaran ?? null),
          });
        }}
      />
      {isUnread(query) && (
        <RetryLine text="Daftar pegawai belum bisa dimuat." busy={query.isFetching} onRetry={query.refetch} />
      )}
    </div>
  );
}

/**
 * A new account needs a password and may have one made up. For an existing one the field is
 * optional, and left empty it changes nothing.
 */
function NewPassword({
  isNew,
  value,
  onChange,
}: {
  isNew: boolean;
  value: string;
  onChange: (password: string) => void;
}) {
  // Goes from false to true once and never back. That changes the key, so the field is mounted
  // anew and starts visible; later rolls keep the key and don't mount it again.
  const [isRandom, setRandom] = useState(false);
  return (
    <div className="flex items-end gap-2 self-start">
      <PasswordField
        // A password that was just made up must be seen once.
        key={String(isRandom)}
        startsVisible={isRandom}
        label="Password Login"
        required={isNew}
        placeholder={isNew ? 'Minimal 6 karakter' : 'Kosongkan jika tidak diubah'}
        value={value}
        onChange={onChange}
        className="flex-1"
      />
      {isNew && (
        <Button
          icon={Dices}
          onClick={() => {
            onChange(generateRandomPassword());
            setRandom(true);
          }}
        >
          Acak
        </Button>
      )}
    </div>
  );
}

/**
 * `edited` is the username of the account in the form. It is undefined for a new one, and then no
 * colleague is left out when looking for the present homeroom teacher.
 */
function TeachingFields({
  idSekolah,
  draft,
  edited,
  onChange,
}: PartProps & { draft: AccountForm; edited?: string }) {
  const classChoices = useQuery(schoolClasses(idSekolah));
  const teachers = useQuery(colleagues(idSekolah));
  const { data: classes = [] } = classChoices;
  const { data: accounts = [] } = teachers;
  // Classes and colleagues fall back to empty lists, so the fields still appear when a query
  // fails. The retry line fetches only the queries that are in this list.
  const missing = [classChoices, teachers].filter(isUnread);
  const { wali_kelas, subjects } = draft;
  const free = listHomeroomChoices(classes, accounts, edited);
  // A record may give him a class that is still its former teacher's.
  const [leader] = leadersOf(
    accounts.filter(({ username }) => username !== edited),
    wali_kelas,
  );
  // The chosen class must be among the options even when it isn't free, or the dropdown would hold
  // a value that it can't show. With 7A chosen and 7B and 8A free, the list is 7A, 7B, 8A; before
  // the classes are loaded it still holds 7A.
  const choices = wali_kelas && !free.includes(wali_kelas) ? [wali_kelas, ...free] : free;
  return (
    <FormSection title="Tugas & Beban Akademik" columns={1}>
      <CustomDropdown
        label="Tugas Wali Kelas (Opsional)"
        hint={
          leader
            ? `${leader.nama || leader.username} masih tercatat sebagai Wali Kelas ${wali_kelas}.`
            : 'Jika dipilih, otomatis akan masuk ke dalam menu Tugas & Jabatan.'
        }
        options={[
          { value: '', label: '-- Bukan Wali Kelas --' },
          ...choices.map(kelas => ({ value: kelas, label: `Wali Kelas ${kelas}` })),
        ]}
        value={wali_kelas}
        onChange={next => onChange({ wali_kelas: next })}
      />
      {missing.length > 0 && (
        <RetryLine
          text="Kelas dan beban mengajar rekan belum bisa dimuat."
          busy={missing.some(({ isFetching }) => isFetching)}
          onRetry={() => missing.map(({ refetch }) => refetch())}
        />
      )}
      <div className="min-w-0">
        <h4 className="mb-1.5 font-medium text-sm">Beban Mengajar (Akademik)</h4>
        <SubjectClassesEditor
          subjects={subjects}
          onChange={next => onChange({ subjects: next })}
          classes={classes}
          accounts={accounts}
          edited={edited}
        />
      </div>
    </FormSection>
  );
}
