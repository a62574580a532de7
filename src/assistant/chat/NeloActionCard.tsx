import { Check, Copy, FileText, MessageCircle, Siren, TriangleAlert } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { isStillTrue } from '@/core/app/dialogService';
import type { RestsOn } from '@/core/backend/readAnew';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { evaluationMessage } from '@/core/lib/parentMessages';
import { normalizeWaNumber } from '@/core/lib/whatsapp';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import type { Icon } from '@/ui/icon';
import { useCopy } from '@/ui/useCopy';
import { RemedialLetter } from './RemedialLetter';
import type { NeloAction } from './tags';

interface FrameProps {
  icon: Icon;
  title: string;
  /** Whom it is about. */
  about: ReactNode;
  /**
   * Colours the badge directly, and the border and icon by way of EDGE and INK.
   */
  tone: Tone;
  state: string;
  children: ReactNode;
}

/**
 * Only the two warning tones have an edge of their own. Any other tone finds nothing here and
 * Frame falls back to `border-line`, so a new tone needs no entry to render.
 */
const EDGE: Partial<Record<Tone, string>> = {
  trouble: 'border-trouble-line',
  attention: 'border-attention-line',
};
/**
 * Works as EDGE does, with `text-accent` as the fallback for the icon.
 */
const INK: Partial<Record<Tone, string>> = {
  trouble: 'text-trouble',
  attention: 'text-attention',
};

const Frame = ({ icon: IconPart, title, about, tone, state, children }: FrameProps) => (
  <section
    aria-label={title}
    className={cx('space-y-2.5 rounded-card border bg-card p-3.5 text-sm', EDGE[tone] ?? 'border-line')}
  >
    <header className="flex items-start gap-2.5">
      <IconPart className={cx('mt-0.5 size-4.5 shrink-0', INK[tone] ?? 'text-accent')} aria-hidden />
      <div className="min-w-0 flex-1">
        <h3 className="leading-snug">{title}</h3>
        <p className="text-muted">{about}</p>
      </div>
      <Badge tone={tone} className="mt-0.5 shrink-0">
        {state}
      </Badge>
    </header>
    {children}
  </section>
);

/**
 * Brings its own leading blank, so callers put it right behind a word: "X-1" becomes " (X-1)",
 * while a missing or empty text leaves neither brackets nor a blank.
 */
const inBrackets = (text: string | undefined) => (text ? ` (${text})` : '');

interface CardProps {
  values: NeloAction['values'];
  /**
   * What the offer was based on. ParentMessage gives it to isStillTrue before copying; sending and
   * printing receive it as an argument.
   */
  restsOn: RestsOn;
}

/**
 * The draft can be copied with or without a phone number, but the WhatsApp button needs a number
 * that survives normalizeWaNumber. An absent `pesan` becomes an empty text, which hides the quoted
 * draft.
 */
function ParentMessage({ values, restsOn }: CardProps) {
  const { nama, kelas, ortu, telp, pesan = '' } = values;
  const [isCopied, copy] = useCopy();
  // The order matters: an empty draft stops at once, then isStillTrue is awaited, and only a
  // truthy answer lets the text reach the clipboard. Copying first would hand out a draft whose
  // grounds may have changed.
  const copyDraft = async () => pesan && (await isStillTrue(undefined, restsOn)) && copy(pesan);
  // Without a number it could go to anybody, and it is meant for one family.
  const hasNumber = normalizeWaNumber(telp) !== '';
  return (
    <Frame
      icon={MessageCircle}
      title="Notifikasi WhatsApp Wali Murid"
      about={`Siswa: ${nama || '-'}${inBrackets(kelas)}`}
      tone={hasNumber ? 'good' : 'neutral'}
      state={hasNumber ? 'WA Aktif' : 'Tanpa No HP'}
    >
      {ortu && (
        <p>
          Wali: <b className="font-semibold">{ortu}</b>
          {inBrackets(telp)}
        </p>
      )}
      {pesan && (
        <p className="max-h-48 select-text overflow-y-auto whitespace-pre-wrap border-accent-line border-l-2 pl-3">
          {pesan}
        </p>
      )}
      <div className="flex flex-wrap items-center gap-2">
        {hasNumber ? (
          <Button
            variant="primary"
            icon={MessageCircle}
            onClick={() => void sendWhatsApp(pesan, telp, restsOn)}
          >
            Buka WhatsApp
          </Button>
        ) : (
          <p className="text-muted">Nomor wali murid belum tercatat di sistem</p>
        )}
        <Button icon={isCopied ? Check : Copy} title="Salin Pesan" onClick={() => void copyDraft()}>
          {isCopied ? 'Tersalin' : 'Salin Draf'}
        </Button>
      </div>
    </Frame>
  );
}

/**
 * Shows a summary and keeps the open state of the letter. The same `values` go on to
 * RemedialLetter, so card and paper can't differ in their facts.
 */
function Letter({ values, restsOn }: CardProps) {
  const { judul, nama, kelas, mapel, skor, ortu } = values;
  const [isOpen, setOpen] = useState(false);
  return (
    <Frame
      icon={FileText}
      title={judul || 'Dokumen Resmi Sekolah'}
      about={`Siswa: ${nama || '-'}${kelas ? ` | Kelas: ${kelas}` : ''}`}
      tone="info"
      state="Siap Cetak"
    >
      {mapel && (
        <p>
          Mata Pelajaran: <b className="font-semibold">{mapel}</b>
          {skor && ` (Capaian Nilai: ${skor})`}
        </p>
      )}
      {ortu && (
        <p>
          Wali Murid: <b className="font-semibold">{ortu}</b>
        </p>
      )}
      <Button variant="primary" icon={FileText} onClick={() => setOpen(true)}>
        Lihat & Cetak Lembar Surat Resmi
      </Button>
      <RemedialLetter values={values} restsOn={restsOn} open={isOpen} onClose={() => setOpen(false)} />
    </Frame>
  );
}

/**
 * Warns about one student. The list appears when at least one of `faktor` and `rekomendasi` is
 * there, and the button only with a usable number; unlike ParentMessage it says nothing when the
 * number is lacking.
 */
function StudentRadar({ values, restsOn }: CardProps) {
  const { nama, kelas, level, faktor, rekomendasi, telp, pesan } = values;
  // Looks for the word anywhere and in any letter case, since the level is free text: "Risiko
  // Tinggi" gives the siren and the trouble tone, "Sedang" or no level the triangle and attention.
  const isHigh = /tinggi/i.test(level ?? '');
  // `||` and not `??`, so that an empty `pesan` is also replaced by the general evaluation
  // message.
  const send = () => sendWhatsApp(pesan || evaluationMessage(nama, kelas), telp, restsOn);
  return (
    <Frame
      icon={isHigh ? Siren : TriangleAlert}
      title="Radar Siswa Butuh Pendampingan"
      about={
        <>
          Siswa: <b className="font-semibold text-ink">{nama || '-'}</b>
          {inBrackets(kelas)}
        </>
      }
      tone={isHigh ? 'trouble' : 'attention'}
      state={level || 'Peringatan'}
    >
      {(faktor || rekomendasi) && (
        <ul className="list-disc space-y-1 pl-5 marker:text-faint">
          {faktor && (
            <li>
              Faktor Risiko: <b className="font-semibold">{faktor}</b>
            </li>
          )}
          {rekomendasi && <li>Rekomendasi: {rekomendasi}</li>}
        </ul>
      )}
      {normalizeWaNumber(telp) && (
        <Button variant="primary" icon={MessageCircle} onClick={() => void send()}>
          Hubungi Orang Tua Siswa via WhatsApp
        </Button>
      )}
    </Frame>
  );
}

/**
 * The keys are the action types as they stand in the tags. A new type needs its card here, or the
 * lookup in NeloActionCard finds none.
 */
const CARDS = { wa_ortu: ParentMessage, cetak_surat: Letter, radar_at_risk: StudentRadar };

/** What the assistant offers to do: nothing leaves the school before somebody presses its button. */
export function NeloActionCard({ action, restsOn }: { action: NeloAction; restsOn: RestsOn }) {
  // The capital letter is needed: JSX would take a lowercase name for an HTML element.
  const Card = CARDS[action.type];
  return <Card values={action.values} restsOn={restsOn} />;
}
