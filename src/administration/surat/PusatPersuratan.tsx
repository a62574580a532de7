/*
 * Lays out the letters page: the choice between two agenda books with the register of the chosen
 * one, tiles that start a letter, and the panels that open over them. One settings query feeds
 * most of it: its data becomes `desk`, and the buttons and panels that depend on it stay disabled
 * or unrendered until it exists. What a panel is opened for is held by its `useOpening`, whose
 * value decides whether it is rendered. A custom letter takes one step more, since its template
 * has to be scanned for input words before its panel can open.
 */
import { useQuery } from '@tanstack/react-query';
import {
  ArrowRightLeft,
  FileStack,
  FileText,
  GraduationCap,
  Inbox,
  type LucideIcon,
  Send,
  Settings2,
  UserCheck,
} from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useBranding } from '@/core/branding/BrandingProvider';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { isUnread } from '@/ui/isUnread';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { RetryLine } from '@/ui/RetryLine';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { useAccent } from '@/ui/useAccent';
import { useOpening } from '../useOpening';
import { CustomLetter } from './CustomLetter';
import type { LetterDesk } from './issueLetter';
import { LetterGenerator } from './LetterGenerator';
import { LetterSettingsForm } from './LetterSettingsForm';
import { LETTER_KINDS, type LetterKind } from './letterKinds';
import type { LetterTemplateRef } from './letterSettings';
import { readTemplateBytes } from './mutations';
import { type Book, loadLetterSettings } from './queries';
import { Register } from './Register';
import { RegisterForm } from './RegisterForm';
import { isCustom, TemplateBank } from './TemplateBank';

/** Without their icons both stand beside each other on phones. */
const ONE_LINE = 'max-sm:[&>svg]:hidden';

/**
 * Split from `LettersCentre` so that the hooks there run only once there is a user, and can take
 * `id_sekolah` for granted.
 */
export function PusatPersuratan() {
  const user = useSession();
  return user && <LettersCentre user={user} />;
}

/**
 * The literal values make the options fit `Book`, so that `setBook` can be passed to the control
 * directly.
 */
const BOOKS = [
  { value: 'masuk', label: 'Surat Masuk', icon: Inbox },
  { value: 'keluar', label: 'Surat Keluar', icon: Send },
] as const;

/**
 * Typed over the keys of `LetterKind`, so a new kind of letter without an icon here fails to
 * compile instead of rendering an empty tile.
 */
const KIND_ICONS: Record<LetterKind['key'], LucideIcon> = {
  aktif_siswa: GraduationCap,
  mutasi_siswa: ArrowRightLeft,
  tugas_pendidik: UserCheck,
};

function LettersCentre({ user: { id_sekolah } }: { user: SessionUser }) {
  const [book, setBook] = useState<Book>('masuk');
  // Kept here and not in `Register`, which is remounted through `key={book}` when the book
  // changes. The search words therefore survive the switch, while the page number in there starts
  // again at 1.
  const [search, setSearch] = useState('');
  useAccent(book === 'masuk' ? 'blue' : 'teal');
  const style = useBranding();
  const letters = useQuery(loadLetterSettings(id_sekolah));
  // Holds the book for which the form was opened. The form reads its book from here and not from
  // `book`, so the two are separate once it is open.
  const register = useOpening<Book>();
  const settings = useOpening<true>();
  // Its panel is rendered without `bank.key`, so unlike the forms it is not remounted by a change
  // of key.
  const bank = useOpening<true>();
  const generator = useOpening<LetterKind>();
  // The template and its scanned words travel together, as both are spread into `CustomLetter` as
  // props. That panel needs no `desk`, only the school's id.
  const custom = useOpening<{ template: LetterTemplateRef; words: string[] }>();
  // Undefined until the settings have first arrived. A later refetch that fails leaves the earlier
  // data in the query, so the desk stays usable then.
  const desk: LetterDesk | undefined = letters.data && {
    idSekolah: id_sekolah,
    letters: letters.data,
    style,
  };

  // Reads the template before anything opens, because the fields of the form depend on the words
  // found in it. A failed import, download or scan ends in the same dialog, with the panel left as
  // it was.
  async function openCustomLetter(template: LetterTemplateRef) {
    try {
      // The scanner is imported on demand, side by side with the template's bytes, so neither
      // waits for the other.
      const [{ scanTemplateVariables }, bytes] = await Promise.all([
        import('./wordTemplate'),
        readTemplateBytes(template),
      ]);
      // The scan runs while the argument is being built, so if it throws, `open` is not reached.
      custom.open({ template, words: scanTemplateVariables(bytes) });
    } catch (error) {
      console.error('Error parsing docx variables:', error);
      void dialogService.fire(
        'Gagal',
        'Template surat ini belum bisa dibaca. Periksa koneksi, atau unggah ulang file .docx-nya.',
        'error',
      );
    }
  }

  // Built-in templates are left out, since they have their tiles through `LETTER_KINDS`: with the
  // keys `aktif_siswa` and `custom_17`, only the second gets a tile here. Before the settings
  // arrive the list is empty and the whole section is hidden.
  const ownLetters = Object.entries(letters.data?.templates ?? {}).filter(([key]) => isCustom(key));
  return (
    <Page>
      <PageHeader
        title="Pusat Persuratan"
        note="Layanan E-Office terpadu, arsip, dan generator cerdas."
        actions={
          <>
            <Button
              className={ONE_LINE}
              icon={Settings2}
              disabled={!desk}
              onClick={() => settings.open(true)}
            >
              Pengaturan E-Office
            </Button>
            <Button className={ONE_LINE} icon={FileStack} disabled={!desk} onClick={() => bank.open(true)}>
              Template Surat
            </Button>
          </>
        }
      />
      <div className="grid gap-4 lg:grid-cols-[16rem_minmax(0,1fr)] lg:items-start lg:gap-6">
        <div className="min-w-0 space-y-4 lg:sticky lg:top-4">
          <Choices title="BUKU AGENDA">
            <SegmentedControl label="Buku agenda" wide options={BOOKS} value={book} onChange={setBook} />
          </Choices>
          <Choices title="GENERATOR CERDAS">
            <ScrollStrip label="Generator surat" className="gap-2 lg:flex-col">
              {LETTER_KINDS.map(kind => (
                <Tile
                  key={kind.key}
                  icon={KIND_ICONS[kind.key]}
                  disabled={!desk}
                  onClick={() => generator.open(kind)}
                >
                  {kind.button}
                </Tile>
              ))}
            </ScrollStrip>
          </Choices>
          {ownLetters.length > 0 && (
            <Choices title="SURAT CUSTOM (BEBAS)">
              <ScrollStrip label="Surat custom" className="gap-2 lg:flex-col">
                {ownLetters.map(([key, template]) => (
                  <Tile key={key} icon={FileText} onClick={() => openCustomLetter(template)}>
                    {template.name}
                  </Tile>
                ))}
              </ScrollStrip>
            </Choices>
          )}
          {isUnread(letters) && (
            <RetryLine
              text="Pengaturan surat belum bisa dimuat."
              busy={letters.isFetching}
              onRetry={() => letters.refetch()}
            />
          )}
        </div>
        <Register
          key={book}
          idSekolah={id_sekolah}
          book={book}
          search={search}
          onSearch={setSearch}
          onRegister={() => register.open(book)}
        />
      </div>
      {register.value && (
        <RegisterForm
          key={`register ${register.key}`}
          idSekolah={id_sekolah}
          book={register.value}
          isOpen={register.isOpen}
          onClose={register.close}
        />
      )}
      {desk && settings.value && (
        <LetterSettingsForm
          key={`settings ${settings.key}`}
          idSekolah={id_sekolah}
          letters={desk.letters}
          isOpen={settings.isOpen}
          onClose={settings.close}
        />
      )}
      {desk && bank.value && (
        <TemplateBank
          idSekolah={id_sekolah}
          templates={desk.letters.templates}
          isOpen={bank.isOpen}
          onClose={bank.close}
        />
      )}
      {desk && generator.value && (
        <LetterGenerator
          key={`letter ${generator.key}`}
          desk={desk}
          kind={generator.value}
          isOpen={generator.isOpen}
          onClose={generator.close}
        />
      )}
      {custom.value && (
        <CustomLetter
          key={`custom ${custom.key}`}
          idSekolah={id_sekolah}
          {...custom.value}
          isOpen={custom.isOpen}
          onClose={custom.close}
        />
      )}
    </Page>
  );
}

/**
 * `min-w-0` lets the section become narrower than its content; without it a long strip of tiles
 * would widen the grid column instead of scrolling.
 */
const Choices = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="min-w-0">
    <h2 className="mb-1.5 font-medium text-muted text-xs">{title}</h2>
    {children}
  </section>
);

interface TileProps {
  icon: LucideIcon;
  disabled?: boolean;
  onClick: () => void;
  /**
   * A plain string, because the tile cuts it with an ellipsis when it is too long.
   */
  children: string;
}

/**
 * `shrink-0` keeps the tiles at their width in a horizontal strip, so that the strip scrolls
 * instead of squeezing them. The width limit of `max-w-60` is lifted on large screens, where the
 * tiles stand in a column.
 */
const Tile = ({ icon: Icon, disabled, onClick, children }: TileProps) => (
  <button
    type="button"
    disabled={disabled}
    onClick={onClick}
    className={cx(
      // Narrow on phones, where the edge of the third one says that there are more.
      'flex min-h-14 max-w-60 shrink-0 items-center gap-2 rounded-card border border-line bg-card px-2.5 text-left font-medium text-sm lg:gap-3 lg:px-3.5',
      'transition-colors hover:border-edge disabled:opacity-50 lg:max-w-none',
    )}
  >
    <Icon className="size-5 shrink-0 text-accent" />
    <span className="min-w-0 truncate">{children}</span>
  </button>
);
