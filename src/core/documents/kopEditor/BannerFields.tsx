/*
 * Draws the form for a letterhead that is one finished image: picked as a file, linked by address
 * or removed, with a choice of how wide it prints. It holds no state of its own; an edit leaves
 * through onChange as a partial record and comes back in kop. A picked file arrives from
 * ImageChooser as a data URL and goes into the same bannerUrl as a typed address, so whichever was
 * given last replaces the other.
 */
import { ImageUp, Trash2 } from 'lucide-react';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { TextField } from '@/ui/TextField';
import type { KopFieldsProps } from './fields';
import { ImageChooser } from './ImageChooser';

/**
 * The values go into the record as bannerWidthMode. A record without one shows 'content' as
 * chosen, so renaming that value means changing the fallback at the tiles too.
 */
const WIDTHS = [
  {
    value: 'content',
    label: 'Full Sejajar Tabel / Konten',
    text: 'Lebar banner 100% mengisi area dokumen, presisi sejajar dengan garis tepi tabel rapor.',
  },
  {
    value: 'edge',
    label: 'Mentok Tepi Kertas (Edge-to-Edge)',
    text: 'Gambar banner menempel mentok ke tepi kiri & kanan lembar kertas tanpa margin samping.',
  },
] as const;

/** A finished letterhead as one image. */
export function BannerFields({ kop, onChange }: KopFieldsProps) {
  const isUploaded = kop.bannerUrl.startsWith('data:');
  return (
    <Card
      title="File Gambar Kop Desain Jadi"
      note="Rekomendasi resolusi: lebar 1800–2400 px, rasio memanjang horisontal (PNG transparan atau JPEG putih)."
    >
      <ImageChooser label="Gambar banner" onImage={bannerUrl => onChange({ bannerUrl, mode: 'banner' })}>
        {open =>
          kop.bannerUrl ? (
            <div className="space-y-3">
              <img
                src={kop.bannerUrl}
                alt="Banner kop surat"
                className="max-h-40 w-full rounded-control border border-line bg-white object-contain"
              />
              <div className="flex flex-wrap gap-2">
                <Button icon={ImageUp} onClick={open}>
                  Ganti File Gambar
                </Button>
                <Button variant="danger-quiet" icon={Trash2} onClick={() => onChange({ bannerUrl: '' })}>
                  Hapus Banner
                </Button>
              </div>
            </div>
          ) : (
            <button
              type="button"
              onClick={open}
              className="flex w-full flex-col items-center rounded-card border-2 border-edge border-dashed px-4 py-8 text-center transition-colors hover:border-accent hover:bg-accent-soft"
            >
              <ImageUp aria-hidden className="mb-2 size-7 text-accent" />
              <span className="font-semibold text-sm">Klik untuk Unggah Banner Desain Kop</span>
              <span className="mt-1 text-muted text-sm">
                Mendukung format PNG, JPG, atau WEBP (Maksimal 3MB)
              </span>
            </button>
          )
        }
      </ImageChooser>
      <TextField
        className="mt-4"
        type="url"
        label="Atau Masukkan URL Gambar Banner Langsung:"
        placeholder="https://sekolah.sch.id/kop-surat.png"
        // An uploaded image is megabytes of text, which no field should hold.
        value={isUploaded ? '' : kop.bannerUrl}
        onChange={bannerUrl => onChange({ bannerUrl })}
      />
      <h3 className="mt-5 mb-2 text-sm">Format Lebar Tampilan Banner Kop:</h3>
      <ChoiceTiles
        label="Format lebar banner"
        options={WIDTHS}
        value={kop.bannerWidthMode || 'content'}
        onChange={bannerWidthMode => onChange({ bannerWidthMode })}
      />
    </Card>
  );
}
