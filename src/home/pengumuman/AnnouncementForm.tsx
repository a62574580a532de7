/*
 * Draws the panel in which an announcement is written or edited, and sends it off. The parent
 * holds the draft: a changed field hands back a whole new draft through onChange, and the next
 * render shows it. Saving checks the texts and the link before saveAnnouncement is called, and its
 * outcome picks the report handed back to the panel. The stored copy decides between creating and
 * updating, so it must stay as it was when the form opened.
 */
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { isSafeUrl } from '@/core/lib/html';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Checkbox } from '@/ui/Checkbox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Field } from '@/ui/Field';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { useLast } from '@/ui/useLast';
import { type AnnouncementDraft, announcementLevel, attachmentLink, newAnnouncement } from './announcement';
import { saveAnnouncement } from './mutations';

/**
 * The value is what goes into target_level, so the option that reads DARURAT stores PENTING. A row
 * that still holds DARURAT gets the tag PENTING from announcementLevel and selects that option
 * too. A null level shows as INFO but stays null until a level is picked.
 */
const LEVELS = [
  { value: 'INFO', label: 'ℹ️ INFO (Biasa)' },
  { value: 'PERINGATAN', label: '⚠️ PERINGATAN (Penting)' },
  { value: 'PENTING', label: '🚨 DARURAT (Sangat Penting)' },
];
const AUDIENCE = [
  ['is_for_guru', 'Guru & Staf'],
  ['is_for_ortu', 'Wali Murid'],
  ['is_for_siswa', 'Siswa'],
] as const;
const STATUS = ['AKTIF', { value: 'ARSIP', label: 'ARSIP (Nonaktif)' }];

/**
 * Gives the fields their values until a first draft arrives, because they are read even while the
 * form is closed.
 */
const EMPTY = newAnnouncement();

/**
 * Keyed by what saveAnnouncement resolves to: a new outcome there needs its entry here.
 */
const REPORTS = {
  queued: {
    title: 'Tersimpan Offline',
    text: 'Pengumuman masuk antrean dan akan disiarkan saat online.',
    icon: 'info',
  },
  created: { title: 'Sukses', text: 'Pengumuman berhasil disiarkan', icon: 'success' },
  updated: { title: 'Sukses', text: 'Pengumuman diperbarui', icon: 'success' },
} as const;

interface AnnouncementFormProps {
  author: SessionUser;
  /** Null while the form is closed. */
  draft: AnnouncementDraft | null;
  /** What the form was filled from; null for a new announcement. */
  stored: AnnouncementDraft | null;
  onChange: (draft: AnnouncementDraft) => void;
  onClose: () => void;
}

export function AnnouncementForm({ author, draft, stored, onChange, onClose }: AnnouncementFormProps) {
  // Closing turns the draft to null; the last one is kept so that the fields don't empty before
  // the panel is gone.
  const shown = useLast(draft) ?? EMPTY;
  // Builds on the draft of this render: two calls in one event would start from the same values,
  // and the later would win.
  const set = (change: Partial<AnnouncementDraft>) => onChange({ ...shown, ...change });

  async function save() {
    // Spaces alone count as empty, but the texts are saved as typed, not trimmed.
    if (!shown.judul.trim() || !shown.isi.trim()) {
      dialogService.fire('Error', 'Judul dan isi wajib diisi', 'error');
      return;
    }
    // Completed before the check, which so judges the address that will be stored. An empty field
    // becomes null and skips the check.
    const link_url = attachmentLink(shown.link_url ?? '');
    if (link_url && !isSafeUrl(link_url)) {
      const text = 'Tautan lampiran harus berupa alamat web (https://...) yang valid.';
      dialogService.fire('URL Tidak Valid', text, 'error');
      return;
    }
    // A failed write is not caught here: it rejects save itself, and no report is returned.
    const outcome = await saveAnnouncement({ ...shown, link_url }, stored, author);
    return { ...REPORTS[outcome], toast: false };
  }

  return (
    <FormPanel
      open={draft !== null}
      onClose={onClose}
      title={stored ? 'Edit Pengumuman' : 'Buat Pengumuman'}
      onSave={save}
      reason={message => message || 'Pengumuman tidak dapat disimpan.'}
      action="Simpan & Siarkan"
    >
      <div className="space-y-4">
        <CustomDropdown
          label="Level Prioritas"
          options={LEVELS}
          value={announcementLevel(shown.target_level).tag ?? 'INFO'}
          onChange={target_level => set({ target_level })}
        />
        <TextField label="Judul Pengumuman" required value={shown.judul} onChange={judul => set({ judul })} />
        <TextArea label="Isi Pesan" required rows={4} value={shown.isi} onChange={isi => set({ isi })} />
        <TextField
          label="Link Lampiran (Opsional)"
          inputMode="url"
          placeholder="https://..."
          value={shown.link_url ?? ''}
          onChange={link_url => set({ link_url })}
        />
        <fieldset>
          <legend className="font-medium text-sm">Tampilkan Untuk Audiens:</legend>
          <div className="flex flex-wrap gap-x-6">
            {AUDIENCE.map(([flag, label]) => (
              <Checkbox
                key={flag}
                label={label}
                checked={shown[flag]}
                onChange={checked => set({ [flag]: checked })}
              />
            ))}
          </div>
        </fieldset>
        <Field label="Status">
          <SegmentedControl
            label="Status"
            options={STATUS}
            value={shown.status}
            onChange={status => set({ status })}
          />
        </Field>
      </div>
    </FormPanel>
  );
}
