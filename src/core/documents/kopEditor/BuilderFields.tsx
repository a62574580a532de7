/*
 * Draws the form for a letterhead built from two logos, lines of text and a dividing rule, along
 * with the details of the principal who signs. The values shown come from kop, and an edit goes up
 * through onChange as a partial record with a single key. Logos pass through ImageChooser with
 * isLogo set, which shrinks them before they become data URLs. The text inputs share one helper,
 * so a new line of text needs a call and no new handler.
 */
import { ImageUp, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { IconButton } from '@/ui/IconButton';
import { TextField } from '@/ui/TextField';
import { headTitle, type MasterKopConfig } from '../masterKop';
import type { KopFieldsProps } from './fields';
import { ImageChooser } from './ImageChooser';

/**
 * The field is the key under which a chosen image is stored and which the delete button empties.
 * With nothing stored, kopUrl2 starts as the school's own logo, so swapping the two fields would
 * put that logo on the wrong side.
 */
const LOGOS = [
  { field: 'kopUrl', label: 'Logo Kiri (Pemda / Yayasan / Tut Wuri)', upload: 'Upload Logo Kiri' },
  { field: 'kopUrl2', label: 'Logo Kanan (Logo Sekolah Resmi)', upload: 'Upload Logo Kanan' },
] as const;

/**
 * The labels name the printed widths, so they have to change together with the generator that
 * draws them. An unset rule shows as 'double', which is also what an unknown value prints as.
 */
const RULES = [
  { value: 'double', label: 'Garis Ganda Kedinasan (3.5px Double - Standar)' },
  { value: 'single', label: 'Garis Tunggal Modern (2px Solid)' },
  { value: 'none', label: 'Tanpa Garis Pembatas' },
] as const;

/**
 * The keys of the config that hold a string. The mapped type turns a key into its own name or into
 * never, and never vanishes from the union: { a: string; b: number } gives 'a'. It lets the helper
 * below use kop[field] as the text of an input without a cast.
 */
type TextKey = {
  [Key in keyof MasterKopConfig]: MasterKopConfig[Key] extends string ? Key : never;
}[keyof MasterKopConfig];

/** A letterhead composed of logos and lines, and who signs for the school. */
export function BuilderFields({ kop, onChange }: KopFieldsProps) {
  // Called as a function and not used as a component: a component type created anew on each render
  // would be remounted, and the input would lose focus at every keystroke. Capitals for the school
  // name are styling only, so the record keeps the case that was typed; the style is left off
  // while the name is empty, which spares the placeholder.
  const text = (field: TextKey, label: string, placeholder: string, className?: string) => (
    <TextField
      label={label}
      placeholder={placeholder}
      className={className}
      style={field === 'namaSekolah' && kop.namaSekolah ? { textTransform: 'uppercase' } : undefined}
      value={kop[field]}
      onChange={value => onChange({ [field]: value })}
    />
  );

  // The placeholder of sebutanKepala follows the school name as it is typed: 'MAN 2 Sleman'
  // suggests 'Kepala Madrasah'. It isn't stored, since the preview derives the same title when the
  // field is blank.
  return (
    <Card className="divide-y divide-line [&>section:not(:first-child)]:pt-5 [&>section:not(:last-child)]:pb-5">
      <Section title="Logo Instansi & Logo Sekolah">
        {LOGOS.map(({ field, label, upload }) => (
          <div key={field} className="rounded-card border border-line p-4 text-center">
            <p className="font-medium text-sm">{label}</p>
            <div className="my-3 grid h-20 place-items-center">
              {kop[field] ? (
                <img src={kop[field]} alt={label} className="max-h-20 max-w-full object-contain" />
              ) : (
                <span className="text-faint text-sm">Tanpa Logo</span>
              )}
            </div>
            <div className="flex justify-center gap-1">
              <ImageChooser label={label} isLogo onImage={image => onChange({ [field]: image })}>
                {open => (
                  <Button icon={ImageUp} onClick={open}>
                    {upload}
                  </Button>
                )}
              </ImageChooser>
              {kop[field] && (
                <IconButton
                  icon={Trash2}
                  label="Hapus"
                  variant="danger"
                  onClick={() => onChange({ [field]: '' })}
                />
              )}
            </div>
          </div>
        ))}
      </Section>
      <Section title="Teks Kop Surat">
        {text(
          'baris1',
          'Baris 1 (Pemerintah / Yayasan)',
          'Contoh: PEMERINTAH DAERAH / YAYASAN (Kosongkan jika tidak ada)',
          'sm:col-span-2',
        )}
        {text(
          'baris2',
          'Baris 2 (Dinas / Majelis)',
          'Contoh: DINAS PENDIDIKAN / KEMENTERIAN AGAMA (Kosongkan jika tidak ada)',
          'sm:col-span-2',
        )}
        {text(
          'namaSekolah',
          'Nama Sekolah (Huruf Tebal Besar)',
          'Contoh: SEKOLAH HARAPAN BANGSA',
          'sm:col-span-2',
        )}
        {text(
          'alamatSekolah',
          'Alamat Lengkap',
          'Contoh: Jl. Pendidikan No. 1, Kec. Harapan, Kab. Sejahtera',
          'sm:col-span-2',
        )}
        {text('teleponSekolah', 'Nomor Telepon', 'Contoh: (021) 555-0100')}
        {text('emailSekolah', 'Email Resmi Sekolah', 'Contoh: info@sekolah.sch.id')}
        {text('websiteSekolah', 'Website Sekolah (Opsional)', 'Contoh: www.sekolah.sch.id', 'sm:col-span-2')}
        <CustomDropdown
          label="Garis Pembatas Kop"
          className="sm:col-span-2"
          options={RULES}
          value={kop.garisPembatas || 'double'}
          onChange={garisPembatas => onChange({ garisPembatas })}
        />
      </Section>
      <Section title="Penandatangan Dokumen (Kepala Sekolah / Madrasah)">
        {text('sebutanKepala', 'Sebutan Jabatan', headTitle(kop.namaSekolah))}
        {text('nipKepsek', 'NIP / NIK', 'Contoh: 19700101 199512 1 001')}
        {text('namaKepsek', 'Nama Lengkap & Gelar', 'Contoh: Dr. Ahmad Fauzi, M.Pd.', 'sm:col-span-2')}
      </Section>
    </Card>
  );
}

/**
 * The root has to stay a section element, because the card above sets its paddings by that tag.
 * Children sit in two columns from the sm width up, and a child with sm:col-span-2 takes a whole
 * row.
 */
function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <h2 className="mb-3 text-base">{title}</h2>
      <div className="grid gap-4 sm:grid-cols-2">{children}</div>
    </section>
  );
}
