/*
 * Records a new loan: an asset and amount, a borrower and two dates. The borrower is either picked
 * from the school's staff or pupils or typed freely, and a typed name carries a provisional id
 * until a lookup finds the one person it fits. That lookup runs when the name field loses focus
 * and again on saving, after the form has passed its checks. The asset list and the sending both
 * come from useLendable, and the form state is the single source of what is sent.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { findStudents } from '@/core/backend/personSearch';
import { queryClient } from '@/core/backend/queryClient';
import { personMeant } from '@/core/lib/text';
import { randomUuid } from '@/core/lib/uuid';
import type { SessionUser } from '@/core/session/sessionRecord';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { DateField } from '@/ui/DateField';
import { FormSection } from '@/ui/FormSection';
import type { FullOption } from '@/ui/options';
import { SuggestField } from '@/ui/SuggestField';
import { TextArea } from '@/ui/TextArea';
import { unreadChoices } from '@/ui/unreadChoices';
import { findScannedAsset } from '../assets/assetCode';
import { LoanItemField } from './LoanItemField';
import { useLendable } from './lendable';
import { emptyLoan, loanProblem, ownRole } from './loanForm';
import { createLoan } from './mutations';
import { type StaffMember, schoolStaff } from './queries';

const ROLES = [
  { value: 'guru', label: 'Guru' },
  { value: 'staf', label: 'Staf TU / Tendik' },
  { value: 'siswa', label: 'Siswa / OSIS' },
  { value: 'lainnya', label: 'Lainnya' },
];

/**
 * These two roles share one list of names, that of the school's staff.
 */
const STAFF = ['guru', 'staf'];

/** Begins the number of somebody whom none of the school's lists knows. */
const TYPED = 'manual-';

/**
 * The note always holds something: the position, or failing that the role in capitals. It ends up
 * as the borrower's role, see borrower.
 */
const staffOption =
  (role: string) =>
  ({ id, nama, jabatan }: StaffMember): FullOption => ({
    value: id,
    label: nama,
    note: jabatan || role.toUpperCase(),
  });

/**
 * The pupil's nis becomes the option's value, and so the borrower's id. The signal lets a search
 * field abandon a search; the lookup of a typed name passes none.
 */
const findPupils = async (idSekolah: string, text: string, signal?: AbortSignal): Promise<FullOption[]> =>
  (await findStudents(idSekolah, text, { signal, withLeavers: true })).map(({ nis, nama, kelas }) => ({
    value: nis,
    label: nama,
    note: kelas ? `KLS ${kelas}` : 'siswa',
  }));

/**
 * For staff the note replaces the role: a guru whose jabatan is "Wali Kelas" is stored with that
 * as role_peminjam, one without a jabatan as "GURU". A pupil keeps "siswa", because the note there
 * is only the class.
 */
const borrower = (role: string, { value, label, note = role }: FullOption) => ({
  nama_peminjam: label,
  id_peminjam: value,
  role_peminjam: role === 'siswa' ? role : note,
});

/**
 * Finds the listed person that a typed name stands for, or undefined. Staff come from the query
 * cache when it holds them, pupils from a fresh search; for other roles there is no list, so
 * nothing is found.
 */
async function borrowerMeant(idSekolah: string, role: string, name: string) {
  const people = STAFF.includes(role)
    ? (await queryClient.ensureQueryData(schoolStaff(idSekolah))).map(staffOption(role))
    : role === 'siswa'
      ? await findPupils(idSekolah, name)
      : [];
  const meant = personMeant(
    people.map(({ label }) => label),
    name,
  );
  // Two people with the same label can't be told apart by name, so neither is chosen and the typed
  // name stands.
  const [one, namesake] = people.filter(({ label }) => label === meant);
  return one && !namesake ? borrower(role, one) : undefined;
}

/** Writes a loan down at the counter, for whoever stands there. */
export function BuatPeminjamanModal({ user, onClose }: { user: SessionUser; onClose: () => void }) {
  const { id_sekolah } = user;
  const { assets, send } = useLendable(id_sekolah);
  // Drawn once per opened form, not per save, so a second try after a failure sends the same id
  // again.
  const [id] = useState(randomUuid);
  const [form, setForm] = useState(() => ({
    ...emptyLoan(),
    nama_peminjam: user.nama ?? '',
    id_peminjam: user.username ?? '',
    role_peminjam: ownRole(user.role),
  }));
  // The list that names come from: a picked member of staff brings a position in place of the role.
  const [role, setRole] = useState(form.role_peminjam);
  // Merges into the latest state and not the one this render saw, so two changes in quick
  // succession both survive.
  const change = (part: Partial<typeof form>) => setForm(current => ({ ...current, ...part }));

  /** A name that was typed and not picked may be one of the school's lists all the same. */
  async function settleBorrower() {
    const { nama_peminjam, id_peminjam } = form;
    // A picked person, or the user the form starts with, has an id without this prefix and needs
    // no lookup. Typing gives an id such as "manual-1700000000000", the prefix and the current
    // milliseconds.
    if (!id_peminjam.startsWith(TYPED)) return form;
    const meant = await borrowerMeant(id_sekolah, role, nama_peminjam);
    // The lookup takes time, and the name may have been edited meanwhile. The answer is then
    // dropped from the form, so it can't overwrite newer typing.
    if (meant) setForm(now => (now.nama_peminjam === nama_peminjam ? { ...now, ...meant } : now));
    // Returns the merged form directly, as the state set above isn't visible to this call. With
    // nobody found, the spread of undefined adds nothing.
    return { ...form, ...meant };
  }

  async function save() {
    const asset = findScannedAsset(form.id_aset, assets.data ?? []);
    // An asset that isn't in the list counts as a stock of 0. The checks come before the borrower
    // lookup, so a faulty form costs no request.
    const problem = loanProblem(form, asset?.stok_tersedia ?? 0, 'Maksimal dipinjam');
    const { jumlah } = form;
    if (problem || !asset || !jumlah) throw new Error(problem ?? '');
    const whole = await settleBorrower();
    // The form is spread first, so that the id, the checked amount and the asset's own name take
    // precedence over it.
    await send(asset, () => createLoan(user, { ...whole, id, jumlah, nama_barang: asset.nama_barang }));
    return { title: 'Berhasil', text: 'Pengajuan peminjaman berhasil dibuat' };
  }

  return (
    <FormPanel
      title="Buat Peminjaman Baru"
      note="Catat peminjaman barang untuk guru, staf, atau siswa"
      action="Simpan Peminjaman"
      disabled={!form.id_aset || !form.nama_peminjam}
      onClose={onClose}
      onSave={save}
    >
      <FormSection title="1. Informasi Barang" columns={1}>
        <LoanItemField
          assets={assets}
          value={form.id_aset}
          onChange={id_aset => change({ id_aset, jumlah: 1 })}
          jumlah={form.jumlah}
          onJumlah={jumlah => change({ jumlah })}
          label="Cari & Pilih Barang"
          placeholder="Ketik nama barang atau kode inventaris..."
          left="Tersedia"
          hint={stock => `Maksimal: ${stock} unit`}
          nothing={
            assets.data?.some(({ stok_tersedia }) => stok_tersedia > 0)
              ? 'Barang tidak ditemukan.'
              : 'Tidak ada barang yang dapat dipinjam saat ini.'
          }
        />
      </FormSection>
      <FormSection title="2. Informasi Peminjam">
        <CustomDropdown
          label="Peran"
          required
          options={ROLES}
          value={role}
          onChange={next => {
            // The role is kept twice: here as the list to search, in the form as what is stored.
            // Name and id are emptied because they belonged to the former list, and the changed
            // key mounts the name field anew.
            setRole(next);
            change({ role_peminjam: next, nama_peminjam: '', id_peminjam: '' });
          }}
        />
        <BorrowerField
          key={role}
          idSekolah={id_sekolah}
          role={role}
          name={form.nama_peminjam}
          onType={nama_peminjam =>
            change({ nama_peminjam, id_peminjam: `${TYPED}${Date.now()}`, role_peminjam: role })
          }
          onPick={person => change(borrower(role, person))}
          // Saving asks once more, and says what is wrong.
          onBlur={() => void settleBorrower().catch(() => undefined)}
        />
        <TextArea
          label="Keperluan Peminjaman"
          required
          rows={2}
          placeholder="Contoh: Digunakan untuk praktikum biologi kelas X"
          className="sm:col-span-2"
          value={form.keperluan}
          onChange={keperluan => change({ keperluan })}
        />
      </FormSection>
      <FormSection title="3. Jadwal Peminjaman">
        <DateField
          label="Tanggal Pinjam"
          required
          value={form.tanggal_pinjam}
          onChange={tanggal_pinjam => change({ tanggal_pinjam })}
        />
        <DateField
          label="Rencana Kembali"
          required
          min={form.tanggal_pinjam}
          value={form.tanggal_kembali_rencana}
          onChange={tanggal_kembali_rencana => change({ tanggal_kembali_rencana })}
        />
      </FormSection>
    </FormPanel>
  );
}

interface BorrowerFieldProps {
  idSekolah: string;
  role: string;
  name: string;
  onType: (name: string) => void;
  onPick: (person: FullOption) => void;
  onBlur: () => void;
}

/** A name from the school's own lists, or any other. */
function BorrowerField({ idSekolah, role, name, onType, onPick, onBlur }: BorrowerFieldProps) {
  const isStaff = STAFF.includes(role);
  // The hook must run on every render, so for pupils and others it is switched off and not
  // skipped.
  const known = useQuery({ ...schoolStaff(idSekolah), enabled: isStaff });
  const staff = known.data ?? [];
  const field = {
    label: 'Nama Peminjam',
    required: true,
    placeholder: 'Ketik atau pilih nama...',
    maxLength: 200,
    value: name,
    onChange: onType,
    // The field hands over the text as well; the option already carries it as its label.
    onPick: (_: string, person: FullOption) => onPick(person),
    onBlur,
  };
  if (role === 'siswa')
    return (
      <SuggestField
        {...field}
        emptyText="Nama tidak ditemukan."
        find={(text, signal) => findPupils(idSekolah, text, signal)}
      />
    );
  // Without a list there is nothing to suggest, and whatever is typed is accepted.
  if (!isStaff) return <SuggestField {...field} />;
  return (
    <SuggestField
      {...field}
      error={unreadChoices(known)}
      emptyText={staff.length > 0 ? 'Nama tidak ditemukan.' : `Data ${role} kosong.`}
      options={staff.map(staffOption(role))}
    />
  );
}
