/*
 * The form for a school's identity and its current school year and semester. The fields show the
 * draft and report edits upwards, while the stored settings supply what can't be edited here: the
 * principal, and the saved year for the list of choices. Saving goes through a check that both
 * year and semester are chosen before the parent's onSave is called.
 */
import { Save } from 'lucide-react';
import { dialogService } from '@/core/app/dialogService';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Person } from '@/ui/Person';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import type { IdentityDraft } from './mutations';
import type { SchoolSettings } from './queries';
import { schoolYears } from './schoolSettings';

interface IdentityCardProps {
  /**
   * The settings as last saved. They don't follow the draft while somebody is typing.
   */
  stored: SchoolSettings;
  draft: IdentityDraft;
  /**
   * Gets just the field that changed, so the parent has to merge it into the draft and not replace
   * the draft with it.
   */
  onChange: (change: Partial<IdentityDraft>) => void;
  /**
   * Sets the colour of the save button; it doesn't disable it.
   */
  isChanged: boolean;
  isSaving: boolean;
  onSave: () => void;
}

export function IdentityCard({ stored, draft, onChange, isChanged, isSaving, onSave }: IdentityCardProps) {
  // There may be no principal yet, in which case the card shows "Belum Diatur" and a dash for the
  // number.
  const { principal } = stored;

  // Year and semester are the only fields required here; a blank name, address or town goes
  // through to onSave. If either choice is missing, onSave isn't called and the draft stays as it
  // was.
  function save() {
    if (draft.tahun_ajaran && draft.semester) onSave();
    else void dialogService.fire('Error', 'Tahun Ajaran dan Semester wajib dipilih!', 'error');
  }

  // The year list is made from the current calendar year and the saved school year, not the one in
  // the draft, so picking another year doesn't change the choices. An empty year or semester is
  // handed to its dropdown as null, meaning nothing chosen.
  return (
    <Card title="Identitas & Waktu">
      <div className="grid grid-cols-2 gap-4">
        <CustomDropdown
          label="Tahun Ajaran"
          placeholder="-- Pilih Tahun --"
          options={schoolYears(new Date().getFullYear(), stored.tahun_ajaran)}
          value={draft.tahun_ajaran || null}
          onChange={tahun_ajaran => onChange({ tahun_ajaran })}
        />
        <CustomDropdown
          label="Semester"
          placeholder="-- Pilih Smt --"
          options={['Ganjil', 'Genap']}
          value={draft.semester || null}
          onChange={semester => onChange({ semester })}
        />
        <TextField
          label="Nama Sekolah"
          value={draft.nama_sekolah}
          onChange={nama_sekolah => onChange({ nama_sekolah })}
          className="col-span-2"
        />
        <TextArea
          label="Alamat / Lokasi"
          rows={2}
          value={draft.alamat}
          onChange={alamat => onChange({ alamat })}
          className="col-span-2"
        />
        <TextField
          label="Kota / Kabupaten"
          hint="Tertulis di depan tanggal pada surat, rapor, dan kartu."
          value={draft.kota}
          onChange={kota => onChange({ kota })}
          className="col-span-2"
        />
        <section className="col-span-2 rounded-control bg-sunken px-3.5 py-3">
          <h3 className="mb-2 font-medium text-muted text-xs">Informasi Pimpinan</h3>
          <Person name={principal?.nama ?? 'Belum Diatur'} note={`NIP: ${principal?.nip ?? '-'}`} />
        </section>
      </div>
      <Button
        variant={isChanged ? 'primary' : 'quiet'}
        icon={Save}
        busy={isSaving}
        onClick={save}
        className="mt-5 max-sm:w-full"
      >
        {isSaving ? 'Menyimpan...' : 'Simpan Konfigurasi'}
      </Button>
    </Card>
  );
}
