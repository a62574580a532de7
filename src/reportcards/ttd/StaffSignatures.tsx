/*
 * Lets a user pick a staff member from a searchable list and set the signature image kept for that
 * person. The outer component holds only the search text and the chosen id, and hands the matching
 * member to an editor that is rebuilt for each person. The editor keeps an image (stored, uploaded
 * or emptied) apart from a fresh drawing on the pad; the drawing wins in both preview and saving.
 * Nothing is stored until the save button runs. Unsaved work is reported upwards, so that choosing
 * someone else goes through the same guard as closing the detail.
 */
import { Save } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { loadCleanSignature } from '@/core/documents/signatureImage';
import { validNipOrEmpty } from '@/core/lib/nip';
import { messageOf, plain } from '@/core/lib/text';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { FormSection } from '@/ui/FormSection';
import { ListDetail } from '@/ui/ListDetail';
import { Person } from '@/ui/Person';
import { SearchField } from '@/ui/SearchField';
import { useReplacing, useUnsaved } from '@/ui/unsaved';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { tellSaved } from '../settingWrites';
import { InkField, UploadInk } from './InkField';
import { SignedBy } from './PrincipalSignature';
import { saveStaffSignature } from './signatures';

interface StaffMember {
  id: string;
  nip_nik: string | null;
  nama: string;
  jabatan_struktural: string | null;
  /**
   * Null means that no signature is stored; the editor works with an empty string instead, and the
   * list shows "Kosong".
   */
  ttd_url: string | null;
}

interface StaffSignaturesProps {
  idSekolah: string;
  staff: Loadable<StaffMember[]>;
  /** Of all signatures on report cards. */
  scale: number;
}

export function StaffSignatures({ idSekolah, staff, scale }: StaffSignaturesProps) {
  const [search, setSearch] = useState('');
  // Only the id is kept, and the member is looked up in the current list, so a refreshed list also
  // refreshes the name and badge shown here.
  const [chosenId, setChosenId] = useState<string | null>(null);
  const isDesktop = useIsDesktop();
  const { setEdited, replacing } = useReplacing();
  // Both the row clicks and the closing of the detail use this wrapped setter. Calling setChosenId
  // directly would bypass the handling of edits reported through setEdited.
  const choose = replacing(setChosenId);
  const text = plain(search);
  // Stays undefined while the list has no data, so the "nothing found" message, which needs a
  // length of exactly 0, can't appear before loading is done. A null NIP or position simply
  // doesn't match.
  const found = staff.data?.filter(({ nama, nip_nik, jabatan_struktural }) =>
    [nama, nip_nik, jabatan_struktural].some(value => value?.toLowerCase().includes(text)),
  );
  // On phones the list comes first.
  const chosen =
    staff.data?.find(({ id }) => id === chosenId) ?? (isDesktop ? (staff.data?.[0] ?? null) : null);
  return (
    <ListDetail
      title={chosen?.nama}
      onClose={() => choose(null)}
      placeholder={
        <EmptyState title="Pilih nama pegawai / wali kelas di sebelah kiri untuk mengatur TTD digital." />
      }
      list={
        <>
          <SearchField
            value={search}
            onChange={setSearch}
            delay={0}
            placeholder="Cari nama guru / NIP..."
            className="mb-2"
          />
          <AsyncView query={staff} isEmpty={() => false} errorTitle="Daftar pegawai belum bisa dimuat">
            {() =>
              found?.length === 0 ? (
                <EmptyState title="Tidak ada data pegawai ditemukan." />
              ) : (
                <ul className="max-h-[55dvh] divide-y divide-line overflow-y-auto rounded-card border border-line max-lg:max-h-none">
                  {found?.map(member => (
                    <li key={member.id} className={cx(member === chosen && 'bg-accent-soft')}>
                      <Person
                        name={member.nama}
                        note={`NIP: ${validNipOrEmpty(member.nip_nik) || '-'}`}
                        side={
                          <Badge tone={member.ttd_url ? 'good' : 'neutral'}>
                            {member.ttd_url ? 'Ada' : 'Kosong'}
                          </Badge>
                        }
                        onClick={() => member !== chosen && choose(member.id)}
                        className="px-3 py-2"
                      />
                    </li>
                  ))}
                </ul>
              )
            }
          </AsyncView>
        </>
      }
      detail={
        chosen && (
          <Signature
            key={chosen.id}
            idSekolah={idSekolah}
            member={chosen}
            scale={scale}
            onEdited={setEdited}
          />
        )
      }
    />
  );
}

interface SignatureProps {
  idSekolah: string;
  member: StaffMember;
  scale: number;
  /**
   * Hears whether this member has changes that aren't stored yet.
   */
  onEdited: (isEdited: boolean) => void;
}

function Signature({ idSekolah, member, scale, onEdited }: SignatureProps) {
  // The stored signature is read only on mounting. The parent's key on the member's id is what
  // brings in the next person's image; without it the former one would stay.
  const [image, setImage] = useState(member.ttd_url ?? '');
  // Null as long as nothing new has been drawn; kept apart from the image so that a stroke can be
  // dropped without losing what was there.
  const [drawn, setDrawn] = useState<string | null>(null);
  // Serves as the key of the ink field; its number has no meaning beyond being different from the
  // last.
  const [pad, setPad] = useState(0);
  const [isSaving, setSaving] = useState(false);
  // Null and the empty string count as the same here, so a member without a signature doesn't
  // start out as edited. An upload or a deletion differs from the stored value, and a stroke
  // counts by itself.
  useUnsaved(drawn !== null || image !== (member.ttd_url ?? ''), onEdited);
  // Forgetting the stroke isn't enough, since the field may still display it: raising the key from
  // 0 to 1, say, mounts a new, blank field.
  const clearPad = () => {
    setDrawn(null);
    setPad(pad + 1);
  };

  async function save() {
    setSaving(true);
    try {
      // A drawing is cleaned first and takes precedence; with no drawing, or no result from
      // cleaning, the image is used. With neither, the empty string goes on, which
      // saveStaffSignature stores as null: this is how a deletion is saved.
      const ink = (drawn && (await loadCleanSignature(drawn)).dataUrl) || image;
      await saveStaffSignature(idSekolah, member.id, ink);
      // The saved ink must become the image as the pad is emptied, or the preview would fall back
      // to the signature from before. A failed save skips both steps and leaves the drawing in
      // place for another try.
      setImage(ink);
      clearPad();
      tellSaved(
        'TTD Pegawai Disimpan',
        `Tanda tangan digital untuk ${member.nama} berhasil diperbarui.`,
        1800,
      );
    } catch (error) {
      console.error('Gagal menyimpan TTD pegawai:', error);
      void dialogService.fire({
        icon: 'error',
        title: 'Gagal Menyimpan',
        text: messageOf(error) || 'Periksa izin akses database.',
      });
    } finally {
      setSaving(false);
    }
  }

  // Previews the stroke as drawn; the cleaned form exists only once saving has begun.
  const shown = drawn ?? image;
  return (
    <div className="space-y-4">
      <FormSection
        title={member.nama}
        note={`NIP. ${validNipOrEmpty(member.nip_nik) || '-'}`}
        columns={1}
        actions={
          <UploadInk
            label="Upload PNG"
            largest={480}
            onImage={next => {
              // An upload also drops any stroke, which would otherwise win over the new image when
              // saving.
              setImage(next);
              clearPad();
            }}
          />
        }
      >
        <InkField
          key={pad}
          label={`Tanda tangan ${member.nama}`}
          hint="Gores TTD baru di atas, atau upload PNG transparan."
          image={image}
          onDelete={() => setImage('')}
          deleteLabel="Hapus TTD"
          onDraw={setDrawn}
        />
      </FormSection>
      {shown && (
        <div className="space-y-2">
          <h3 className="font-semibold text-sm">Pratinjau TTD di Rapor (Auto-Fit)</h3>
          <SignedBy title="Wali Kelas," name={member.nama} nip={member.nip_nik} image={shown} scale={scale} />
        </div>
      )}
      <p className="text-muted text-sm">Khusus rapor & surat internal (bukan ijazah negara)</p>
      <Button variant="primary" icon={Save} wide busy={isSaving} onClick={save}>
        {isSaving ? 'Menyimpan...' : 'Simpan TTD Pegawai'}
      </Button>
    </div>
  );
}
