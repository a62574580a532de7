/*
 * Lets a user choose one person or a whole class, previews the identity cards and prints them or
 * saves them as PNG or PDF. Either choice ends in one list of holders, which the preview draws
 * together with the school's details. Printing and both downloads work from the preview's elements
 * in the page, found by a shared id, so what is on screen decides what comes out. They stay
 * disabled until there is a holder and the letterhead has loaded, since before that there is no
 * such element.
 */
import { useQuery } from '@tanstack/react-query';
import { FileImage, FileText, IdCard as IdCardIcon } from 'lucide-react';
import { useState } from 'react';
import { useChosen } from '@/core/backend/useChosen';
import { hybridDownloadBlob, hybridDownloadPdf } from '@/core/documents/hybridDownload';
import { drawnIn, hybridPrintElement } from '@/core/documents/hybridPrint';
import { DEFAULT_MASTER_KOP } from '@/core/documents/masterKop';
import { PaperView, Sheet } from '@/core/documents/PaperView';
import { PrintDesk } from '@/core/documents/PrintDesk';
import { ID_CARD } from '@/core/documents/paper';
import { runExport } from '@/core/documents/runExport';
import { useLetterhead } from '@/core/documents/useLetterhead';
import { readAsDataUrl } from '@/core/lib/files';
import { schoolClasses } from '@/core/lib/kelasUtils';
import { shrinkPhoto } from '@/core/lib/photos';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Combobox } from '@/ui/Combobox';
import { EmptyState } from '@/ui/EmptyState';
import { Field } from '@/ui/Field';
import { FileField } from '@/ui/FileField';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { PersonField } from '@/ui/PersonField';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { unreadChoices } from '@/ui/unreadChoices';
import { useAccent } from '@/ui/useAccent';
import { CardBack, CardFront, CutFace } from './CardFaces';
import { type Cardholder, type CardType, type SchoolCardDetails, schoolCardDetails } from './cards';
import { loadClassCardholders, readCardholder, searchCardholders } from './queries';

/**
 * Both preview layouts carry this id, but only one is mounted at a time. Printing and the exports
 * look the element up by it, so it must stay unique in the page.
 */
const AREA = 'printable-area-idcard';
/** Pairs on an A4 sheet: each stays whole, to be folded or glued back to back. */
const PAIRS = 3;

const TYPES = [
  { value: 'siswa', label: 'ID Siswa' },
  { value: 'guru', label: 'ID Pendidik' },
] as const;
const MODES = [
  { value: 'individu', label: 'Per Siswa' },
  { value: 'kelas', label: 'Satu Kelas (Kolektif)' },
] as const;
const FORMATS = [
  { value: 'pvc', label: 'Kartu PVC' },
  { value: 'a4', label: 'Kertas A4' },
] as const;
const FORMAT_HINTS = {
  pvc: 'Format pas untuk printer kartu ATM/PVC khusus.',
  a4: 'Banyak kartu per halaman diletakkan di kertas HVS A4.',
};

/**
 * Taken from the option lists, so a new option widens the type by itself. A new format also needs
 * a hint above, a layout in CardPreview and a page size in cardsPdf.
 */
type Mode = (typeof MODES)[number]['value'];
type Format = (typeof FORMATS)[number]['value'];

/**
 * Split from CardMaker so that the hooks there can count on a user: hooks may not stand behind a
 * condition, but a whole component may.
 */
export function IdCard() {
  const user = useSession();
  return user && <CardMaker user={user} />;
}

function CardMaker({ user }: { user: SessionUser }) {
  const idSekolah = user.id_sekolah;
  const [type, setType] = useState<CardType>('siswa');
  const [mode, setMode] = useState<Mode>('individu');
  const [found, setFound] = useState<Cardholder | null>(null);
  // The search result says who was chosen; the cards are made from the row that comes back here.
  // The type belongs in the key list because readCardholder depends on it as well as on the
  // holder's key.
  const { row: person } = useChosen([type, idSekolah, found?.key], found, ({ key }) =>
    readCardholder(idSekolah, type, key),
  );
  // Kept when the mode or the type changes, so whoever returns to class mode finds the same class
  // still chosen.
  const [kelas, setKelas] = useState<string | null>(null);
  const [format, setFormat] = useState<Format>('pvc');
  // The file is what the upload field shows; the address is the same picture as a data URL, which
  // the card's image can use without a request.
  const [photo, setPhoto] = useState<{ file: File; address: string } | null>(null);
  useAccent(type === 'siswa' ? 'blue' : 'rose');
  const kop = useLetterhead(idSekolah);
  const classes = useQuery(schoolClasses(idSekolah));
  const wholeClass = useQuery(loadClassCardholders(idSekolah, kelas));
  const isClass = mode === 'kelas';
  // Without a class, or while its students are still loading, the list is empty rather than
  // undefined. A chosen person becomes a list of one, so the preview needs no second path.
  const holders = isClass ? (kelas && wholeClass.data) || [] : person ? [person] : [];
  const school = schoolCardDetails(kop.data ?? DEFAULT_MASTER_KOP);
  // The default letterhead only stands in while the real one is undefined, and in that time no
  // cards are shown. Without this condition a card could be printed with the default school's
  // details.
  const hasCards = holders.length > 0 && kop.data !== undefined;

  // An uploaded photo belongs to the person it was chosen for. If it stayed, it would appear on
  // the next person's card, as it wins over the stored photo.
  const choose = (next: Cardholder | null) => {
    setFound(next);
    setPhoto(null);
  };

  const downloadIdCardPng = () =>
    runExport({
      loading: 'Menyiapkan Gambar...',
      // The module brings the PDF library with it, so it is loaded at the first download instead
      // of together with this component.
      build: async () => (await import('./cardFiles')).cardPicture(AREA),
      deliver: file =>
        hybridDownloadBlob(file, `ID_Card_${isClass ? 'Kolektif' : person?.nama}.png`, drawnIn(AREA)),
      failure: { title: 'Error', text: 'Gagal mengunduh gambar. ' },
    });

  const downloadIdCardPdf = () =>
    runExport({
      loading: 'Menyiapkan PDF...',
      // The format must be the one on screen, because the preview's markup decides where the faces
      // are found. For 30 students with different fronts and one shared back, 31 faces are drawn
      // in four rounds, and progress is reported after each. The 60 faces then fill 60 card pages,
      // or seven A4 sheets at nine to a sheet.
      build: async showProgress => (await import('./cardFiles')).cardsPdf(AREA, format, showProgress),
      deliver: pdf => hybridDownloadPdf(pdf, `ID_Card_${type}_${Date.now()}.pdf`, drawnIn(AREA)),
      failure: { title: 'Error', text: 'Gagal membuat PDF. ' },
    });

  return (
    <Page width="full">
      <PageHeader title="Generator ID Card" note="Cetak kartu identitas pintar dengan QR Code." />
      <PrintDesk
        first={
          <>
            <SegmentedControl
              wide
              label="Jenis kartu"
              options={TYPES}
              value={type}
              onChange={next => {
                setType(next);
                // Class mode is offered for students only. Without this step a switch to teachers
                // would leave the class list open, with no control to get out of it.
                setMode('individu');
                // The chosen person's key belongs to the type just left and must not be looked up
                // under the new one.
                choose(null);
              }}
            />
            {type === 'siswa' && (
              <SegmentedControl wide label="Mode" options={MODES} value={mode} onChange={setMode} />
            )}
            {isClass ? (
              <Combobox
                label="Pilih Kelas"
                placeholder="-- Pilih Kelas --"
                options={classes.data ?? []}
                error={unreadChoices(classes)}
                value={kelas}
                onChange={setKelas}
                hint={
                  holders.length > 0 &&
                  `Terdapat ${holders.length} siswa di kelas ${kelas} siap untuk dicetak.`
                }
              />
            ) : (
              <PersonChoice key={type} idSekolah={idSekolah} type={type} person={person} onChoose={choose} />
            )}
          </>
        }
        choices={
          <>
            {!isClass && (
              <FileField
                label="Foto Profil"
                hint="*Kosongkan jika ingin menggunakan placeholder otomatis."
                accept="image/*"
                value={photo?.file ?? null}
                shrink={shrinkPhoto}
                onChange={async file => setPhoto(file && { file, address: await readAsDataUrl(file) })}
              />
            )}
            <Field label="Format Media" hint={FORMAT_HINTS[format]}>
              <SegmentedControl
                wide
                label="Format Media"
                options={FORMATS}
                value={format}
                onChange={setFormat}
              />
            </Field>
          </>
        }
        extras={
          <div className="grid grid-cols-2 gap-2">
            <Button icon={FileImage} disabled={!hasCards} onClick={downloadIdCardPng}>
              DOWNLOAD PNG
            </Button>
            <Button icon={FileText} disabled={!hasCards} onClick={downloadIdCardPdf}>
              DOWNLOAD PDF
            </Button>
          </div>
        }
        action="CETAK ID CARD (PRINTER)"
        disabled={!hasCards}
        onPrint={() => hybridPrintElement(AREA, 'Cetak_ID_Card', true)}
      >
        {hasCards ? (
          <>
            <Badge className="mb-3">
              Preview Format: {format.toUpperCase()} | Mode: {mode.toUpperCase()}
            </Badge>
            <CardPreview
              holders={holders}
              school={school}
              photo={isClass ? null : photo?.address}
              format={format}
            />
          </>
        ) : (
          <Card>
            {isClass && kelas ? (
              <AsyncView query={wholeClass} errorTitle="Siswa kelas ini belum bisa dimuat">
                {() => <EmptyState icon={IdCardIcon} title="Belum Ada Data Terpilih" />}
              </AsyncView>
            ) : (
              <EmptyState
                icon={IdCardIcon}
                title="Belum Ada Data Terpilih"
                text={
                  isClass
                    ? 'Pilih kelas untuk melihat pratinjau semua ID Card.'
                    : 'Cari dan pilih siswa/guru di panel kiri terlebih dahulu.'
                }
              />
            )}
          </Card>
        )}
      </PrintDesk>
    </Page>
  );
}

interface PersonChoiceProps {
  idSekolah: string;
  type: CardType;
  person: Cardholder | null;
  /**
   * Null clears the choice.
   */
  onChoose: (person: Cardholder | null) => void;
}

/**
 * The parent gives this component the type as its key, so a switch between students and teachers
 * mounts it anew and empties the search text. The text is kept here, so typing doesn't render the
 * card preview again.
 */
function PersonChoice({ idSekolah, type, person, onChoose }: PersonChoiceProps) {
  const [text, setText] = useState('');
  // Trimmed for the query but not in the field: a space typed between two names stays visible, yet
  // doesn't start another search.
  const found = useQuery(searchCardholders(idSekolah, type, text.trim()));
  return (
    <PersonField
      label={`Cari ${type === 'siswa' ? 'Siswa' : 'Guru / Staf'}`}
      placeholder={`Ketik nama ${type}...`}
      none="Tidak ada hasil ditemukan"
      clear="Ganti pilihan"
      value={person}
      onChange={onChoose}
      text={text}
      onText={setText}
      found={found}
      show={({ key, nama, foto, note }) => ({ key, name: nama, photo: foto, note })}
    />
  );
}

interface CardPreviewProps {
  holders: readonly Cardholder[];
  school: SchoolCardDetails;
  /**
   * One photo for every card in the preview, which is why the parent passes null for a class.
   */
  photo?: string | null;
  format: Format;
}

/**
 * Both layouts put each holder's front directly before the back. The exports rely on that order in
 * the page: the PNG takes the first two faces as one card, and the PDF follows the same sequence.
 */
function CardPreview({ holders, school, photo, format }: CardPreviewProps) {
  if (format === 'a4') {
    // Seven holders give three sheets, of three, three and one. No sheet is empty, which is why
    // its first pair can serve as its key. Three cards of 85.6 mm with two gaps of 5 mm take 266.8
    // mm of A4's 297; a fourth would not fit.
    const sheets = Array.from({ length: Math.ceil(holders.length / PAIRS) }, (_, sheet) =>
      holders.slice(sheet * PAIRS, (sheet + 1) * PAIRS),
    );
    return (
      <PaperView key="a4" id={AREA}>
        {sheets.map(pairs => (
          <Sheet key={pairs[0]!.key} className="items-center gap-[5mm]">
            {pairs.map(holder => (
              <div key={holder.key} className="flex gap-[5mm]">
                <CutFace>
                  <CardFront holder={holder} school={school} photo={photo} />
                </CutFace>
                <CutFace>
                  <CardBack holder={holder} school={school} />
                </CutFace>
              </div>
            ))}
          </Sheet>
        ))}
      </PaperView>
    );
  }
  // Here each face is a sheet of its own, without the data-face mark, so the export falls back to
  // the sheets. In print the wrapper around a pair dissolves, leaving front and back as separate
  // pages, and the zoom returns to 1 so that the cards keep their true size.
  return (
    // Two cards stand side by side on a desk's screen.
    <div className="lg:[zoom:.92] print:[zoom:1]">
      <PaperView key="pvc" id={AREA} paper={ID_CARD} wraps>
        {holders.map(holder => (
          <div key={holder.key} className="flex flex-wrap justify-center gap-2 print:contents">
            <Sheet className="h-[85.6mm] overflow-hidden rounded-[8px] font-sans">
              <CardFront holder={holder} school={school} photo={photo} />
            </Sheet>
            <Sheet className="h-[85.6mm] overflow-hidden rounded-[8px] font-sans">
              <CardBack holder={holder} school={school} />
            </Sheet>
          </div>
        ))}
      </PaperView>
    </div>
  );
}
