/*
 * Offers the report templates as cards, of which the one equal to `template` is marked active. The
 * choice itself lives with the caller: a click reports through `onTemplate`, and the card changes
 * when the new `template` comes back as a prop. Texts for the cards stand in CARDS, while icon,
 * signer and menu label come from TEMPLATES, which the report sheet uses too.
 */
import { CircleCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { TEMPLATES, type Template } from './rules/templates';

/**
 * `template` links the card to its entry in TEMPLATES and is also the React key, so it may occur
 * once in CARDS. `text` is a node rather than a string because it carries bold and italic
 * passages.
 */
interface CardText {
  template: Template;
  chip: string;
  title: string;
  text: ReactNode;
  content: string;
  basis: string;
  preview: string;
}

/**
 * The order here is the order on screen. These texts are written by hand and describe what the
 * sheet prints, so a change to the sheet's tables or scales needs a matching change here.
 */
const CARDS: readonly CardText[] = [
  {
    template: 'dinas',
    chip: 'Kemendikbudristek (Dinas)',
    title: 'RAPOR PROJEK PENGUATAN PROFIL PELAJAR PANCASILA (P5)',
    text: (
      <>
        Standar BSKAP Kemendikbudristek. Menilai murni <b>6 Dimensi Profil Pelajar Pancasila</b> dalam bentuk{' '}
        <b>matriks checklist 4 kolom (BB, MB, BSH, SB)</b> + Catatan Proses.
      </>
    ),
    content: '6 Dimensi Pancasila (Checklist)',
    basis: 'Dasar: BSKAP 009/H/KR/2022',
    preview: 'Pratinjau Dinas (Pop-up)',
  },
  {
    template: 'kemenag',
    chip: 'Kementerian Agama (Kemenag)',
    title: 'RAPOR P5 DAN PROFIL PELAJAR RAHMATAN LIL ALAMIN (P5-PPRA)',
    text: (
      <>
        Standar KMA 347/2022. Memuat <b>2 Bagian Matriks Checklist</b>: Bagian I Dimensi P5 + Bagian II{' '}
        <b>10 Nilai Rahmatan Lil 'Alamin (PPRA)</b>: <i>Ta'addub, Qudwah, Tawassuth, dll.</i>
      </>
    ),
    content: '2 Bagian: P5 + Nilai PPRA',
    basis: 'Dasar: KMA 347/2022',
    preview: 'Pratinjau Kemenag (Pop-up)',
  },
];

interface TemplateCardsProps {
  template: Template;
  onTemplate: (template: Template) => void;
  /** Absent while there is nothing to show. */
  onPreview: (() => void) | undefined;
}

export function TemplateCards({ template, onTemplate, onPreview }: TemplateCardsProps) {
  return (
    <div className="grid gap-3 lg:grid-cols-2 lg:gap-4">
      {CARDS.map(card => {
        const isActive = card.template === template;
        const { icon, signer } = TEMPLATES[card.template];
        // `relative` bounds the invisible layer that the toggle spreads with `after:inset-0`;
        // without it, the clickable area would reach beyond the card. The preview button's `z-1`
        // lifts it above that layer, otherwise a click on it would merely select the card.
        return (
          <div
            key={card.template}
            className={cx(
              'relative flex flex-col rounded-card border p-4 transition-colors',
              isActive ? 'border-accent bg-accent-soft ring-1 ring-accent' : 'border-line hover:border-edge',
            )}
          >
            <div className="flex flex-wrap items-center justify-between gap-x-3 text-sm">
              <span className="text-muted">
                {icon} {card.chip}
              </span>
              {/* The whole card is the button; what stands in front of it keeps its own taps. */}
              <button
                type="button"
                aria-pressed={isActive}
                aria-label={`${TEMPLATES[card.template].menuLabel}: ${isActive ? 'Sedang Digunakan' : 'Klik untuk Mengaktifkan'}`}
                onClick={() => onTemplate(card.template)}
                className={cx(
                  'flex items-center gap-1.5 font-medium after:absolute after:inset-0 after:rounded-card',
                  isActive ? 'text-accent-strong' : 'text-muted',
                )}
              >
                {isActive && <CircleCheck className="size-4.5" />}
                {isActive ? 'Sedang Digunakan' : 'Klik untuk Mengaktifkan →'}
              </button>
            </div>
            <h3 className="mt-2 text-sm">{card.title}</h3>
            <p className="mt-1 text-muted text-sm">{card.text}</p>
            <dl className="mt-3 grid grid-cols-[auto_1fr] gap-x-3 text-sm">
              <dt className="text-muted">Nomenklatur TTD:</dt>
              <dd className="font-medium">{signer}</dd>
              <dt className="text-muted">Muatan Penilaian:</dt>
              <dd className="font-medium">{card.content}</dd>
            </dl>
            <div className="mt-auto flex flex-wrap items-center justify-between gap-2 pt-3 text-muted text-xs">
              {card.basis}
              <Button
                size="sm"
                className="z-1"
                disabled={!onPreview}
                onClick={() => {
                  // Selecting comes first because `onPreview` takes no argument: the caller learns
                  // which template was meant through `onTemplate` alone. This lets the user
                  // preview a card that is not active yet, and leaves it active afterwards.
                  onTemplate(card.template);
                  // The button is disabled without a handler, so `?.` mainly satisfies the
                  // optional type.
                  onPreview?.();
                }}
              >
                {card.preview}
              </Button>
            </div>
          </div>
        );
      })}
    </div>
  );
}
