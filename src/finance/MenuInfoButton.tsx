/*
 * Puts a help button next to a finance menu or screen title and shows the matching guide in a
 * panel. The menu id selects an entry of `MENU_GUIDES`, which supplies both the button's label and
 * the whole content of the panel. The three variants differ only in looks: they share one click
 * handler and one open state, and the panel is rendered beside the button whichever is used.
 */
import { Check, CircleQuestionMark, Info } from 'lucide-react';
import { type MouseEvent, useState } from 'react';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { Panel } from '@/ui/Panel';
import { MENU_GUIDES, type MenuGuide, type MenuId } from './menuGuides';

interface MenuInfoButtonProps {
  menuId: MenuId;
  /** `pill` beside a screen's title, `icon` in a menu, `badge` as a small label. */
  variant?: 'pill' | 'badge' | 'icon';
  /**
   * Goes to the button of whichever variant is shown, never to the panel.
   */
  className?: string;
}

/** Opens the guide of a finance menu. */
export function MenuInfoButton({ menuId, variant = 'pill', className }: MenuInfoButtonProps) {
  const [isOpen, setOpen] = useState(false);
  // Typed as possibly undefined although the id is a `MenuId`, so that an id without a guide
  // yields no button at all rather than an error when its title is read. The check comes after
  // `useState` because hooks may not follow a conditional return.
  const guide: MenuGuide | undefined = MENU_GUIDES[menuId];
  if (!guide) return null;
  const open = (event: MouseEvent) => {
    // In the menu this button sits beside an entry that reacts to clicks itself. Without stopping
    // the event, asking for help could also switch to that tab.
    event.stopPropagation();
    setOpen(true);
  };
  // `Guide` stays rendered while closed and is merely told so through `open`, which leaves showing
  // and hiding to the panel.
  return (
    <>
      {variant === 'icon' && (
        <IconButton
          icon={CircleQuestionMark}
          label={`Panduan menu ${guide.title}`}
          size="sm"
          onClick={open}
          className={className}
        />
      )}
      {variant === 'badge' && (
        <Button
          size="sm"
          icon={Info}
          title={`Fungsi menu ${guide.title}`}
          onClick={open}
          className={className}
        >
          Info Menu
        </Button>
      )}
      {variant === 'pill' && (
        <button
          type="button"
          title={`Pelajari panduan & fungsi menu ${guide.title}`}
          aria-label={`Panduan menu ${guide.title}`}
          onClick={open}
          className={cx(
            'relative inline-flex min-h-7 items-center gap-1.5 rounded-full px-1.5 align-middle font-medium text-muted text-xs tracking-normal transition-colors hover:bg-ink/6 hover:text-ink sm:px-2 pointer-coarse:after:absolute pointer-coarse:after:-inset-2',
            className,
          )}
        >
          <Info className="size-4.5" />
          <span className="max-sm:hidden">Panduan Menu</span>
        </button>
      )}
      <Guide guide={guide} open={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}

const keyCap = 'rounded border border-line bg-sunken px-1.5 py-0.5 font-sans text-xs';

function Guide({ guide, open, onClose }: { guide: MenuGuide; open: boolean; onClose: () => void }) {
  // The texts come straight from the guide. Workflow steps are numbered by position with a fixed
  // leading zero, so index 0 reads "01"; this suits lists of up to nine steps. Their titles serve
  // as React keys and have to differ within a guide.
  const { title, badge, tagline, definisi, fiturUtama, alurKerja, integrasiData, tipsPro } = guide;
  return (
    <Panel
      open={open}
      onClose={onClose}
      size="lg"
      title={title}
      note={`${badge} · ${tagline}`}
      footer={
        <>
          <span className="mr-auto self-center text-muted text-sm max-sm:hidden">
            Pintasan: Tekan <kbd className={keyCap}>Esc</kbd> untuk menutup
          </span>
          <Button variant="primary" onClick={onClose}>
            Mengerti, Tutup Panduan
          </Button>
        </>
      }
    >
      <div className="space-y-5 text-sm">
        <section>
          <h3 className="mb-1 text-base">Definisi & Peran Menu</h3>
          <p className="max-w-prose">{definisi}</p>
        </section>
        <section>
          <h3 className="mb-2 text-base">Fitur & Kemampuan Kunci</h3>
          <ul className="grid gap-x-6 gap-y-3 sm:grid-cols-2">
            {fiturUtama.map(feature => {
              // Splits at the first ": " only. The group captures all that follows, and the `s`
              // flag lets it run across line breaks, so "Kasir: bayar: tunai" gives the name
              // "Kasir" and the text "bayar: tunai", where a plain split on ": " would cut the
              // text short. Every feature is expected to contain that separator.
              const [name, text] = feature.split(/: (.*)/s);
              // The full feature text is the key, so a guide must not list the same feature twice.
              return (
                <li key={feature} className="flex gap-2.5">
                  <Check className="mt-0.5 size-4.5 shrink-0 text-accent" aria-hidden />
                  <span>
                    <b className="font-semibold">{name}</b>: {text}
                  </span>
                </li>
              );
            })}
          </ul>
        </section>
        <section>
          <h3 className="mb-2 text-base">Alur Kerja & SOP Penggunaan</h3>
          <ol className="grid gap-3 sm:grid-cols-3">
            {alurKerja.map((step, index) => (
              <li key={step.title} className="rounded-card border border-line p-3">
                <span className="font-semibold text-accent-strong text-xs tabular-nums">0{index + 1}</span>
                <p className="font-semibold">{step.title}</p>
                <p className="text-muted">{step.desc}</p>
              </li>
            ))}
          </ol>
        </section>
        <div className="grid gap-3 sm:grid-cols-2">
          <section className="rounded-card bg-sunken p-3.5">
            <h3 className="mb-1 text-sm">Keterkaitan Data</h3>
            <p>{integrasiData}</p>
          </section>
          <section className="rounded-card bg-accent-soft p-3.5">
            <h3 className="mb-1 text-sm">Tips Pro Keuangan</h3>
            <p>{tipsPro}</p>
          </section>
        </div>
      </div>
    </Panel>
  );
}
