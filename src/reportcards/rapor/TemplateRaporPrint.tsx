/*
 * Shows the preview of report cards and prints it. One query loads the cards for the request, a
 * separate hook keeps their records, and the choices made on the screen are merged into one view
 * that the cards draw from. The cards follow that view with a delay, and a shared ref tells the
 * print path whether they have caught up. Printing therefore has a fixed order: check that the
 * data still holds, store the records if they are not stored, wait until the page is completely
 * drawn, then hand the area over.
 */
import { useQuery } from '@tanstack/react-query';
import { type RefObject, useDeferredValue, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { dialogService, isStillTrue } from '@/core/app/dialogService';
import { PaperView } from '@/core/documents/PaperView';
import { PrintDesk } from '@/core/documents/PrintDesk';
import { formatLongDate } from '@/core/lib/dates';
import { signedAt } from '@/core/lib/letterhead';
import { PeriodPurged } from '@/core/lib/schoolPeriods';
import { messageOf } from '@/core/lib/text';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { describeBobot } from '@/grades/shared/bobotUtils';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { ErrorState } from '@/ui/ErrorState';
import { isUnread } from '@/ui/isUnread';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { hasRefused } from '@/ui/refused';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { Skeleton } from '@/ui/Skeleton';
import { normalizePtsConfig, type PtsConfig } from '../rules/ptsConfig';
import { AbsenceNotice, DecisionNotice } from './CardNotices';
import { type CardView, isYearEnd, type RaporMode } from './cardContent';
import { loadRaporData, type RaporData, type RaporRequest } from './loadRaporData';
import { PrintChoices } from './PrintChoices';
import { RaporCard } from './RaporCard';
import { loadStaffSignatures, principalSignature, type StaffSignatureRegistry } from './staffSignatures';
import { usePrintRecords } from './usePrintRecords';

/**
 * Ties three places together: the id given to the paper, the selectors that wait for its images
 * and footers, and the element handed to the printer. They must stay the same.
 */
const AREA = 'printable-area-rapor';

const UNRECORDED =
  'Rapor ini belum tercatat di sekolah, sehingga kode validasinya belum berlaku. Periksa koneksi, lalu coba lagi.';

const MODES = [
  { value: 'PTS', label: 'Rapor PTS' },
  { value: 'SEMESTER', label: 'Rapor Akhir' },
] as const;

export interface TemplateRaporPrintProps extends RaporRequest {
  onClose: () => void;
}

/** All that stands on the cards, but for their addresses: each reading makes new ones. */
const saidBy = ({ cards, settings }: RaporData) =>
  JSON.stringify([settings, cards.map(({ qrUrl: _, ...card }) => card)]);

/**
 * The promise's resolve function is itself the frame callback, so awaiting this continues in the
 * next animation frame.
 */
const nextFrame = () => new Promise(requestAnimationFrame);

/**
 * Printing shows what is drawn at that moment: letters and images on their way would be missing, and a card that still
 * tries to do with fewer sheets would name a wrong number.
 */
async function isDrawn(isBehind: RefObject<boolean>): Promise<void> {
  // This wait comes first because the images and footers looked up below must belong to the cards
  // of the latest choice, not to those about to be replaced.
  while (isBehind.current) await nextFrame();
  const images = document.querySelectorAll<HTMLImageElement>(`#${AREA} img`);
  // A broken image makes decode reject; swallowing that lets the other cards print instead of
  // stopping the whole batch.
  await Promise.all([document.fonts.ready, ...Array.from(images, image => image.decode().catch(() => {}))]);
  // The joined footer text serves as a fingerprint of the sheet numbering: it changes when a card
  // settles on another number of sheets.
  const footers = () =>
    Array.from(document.querySelectorAll(`#${AREA} footer`), line => line.textContent).join();
  let shown = footers();
  // Fitting cards to sheets measures and adjusts them a frame after a resize, so one quiet frame
  // proves little. Without any change the loop ends after four frames. A change sets the count to
  // 0, which the increment turns into 1, so three more quiet frames must follow.
  for (let frames = 0; frames < 4; frames++) {
    await nextFrame();
    if (shown !== footers()) frames = 0;
    shown = footers();
  }
}

/** The print preview of report cards, one card for each student, and the choices that shape them. */
export function TemplateRaporPrint(props: TemplateRaporPrintProps) {
  // The desk is a component of its own so that its hooks and its use of the first student run only
  // when there is at least one.
  return props.students.length > 0 ? <RaporDesk {...props} /> : null;
}

function RaporDesk({ onClose, ...request }: TemplateRaporPrintProps) {
  const { students, user, kurikulum, selectedSemester, selectedTahun } = request;
  // Gives the panel its title note, the choices their class and the printed file its name, even
  // when a whole batch is open.
  const first = students[0]!;
  // Everything that shapes the loaded cards belongs in here. Keys are compared by content, so a
  // new but equal list of students does not load again. The check before printing uses the same
  // key.
  const queryKey = [
    'preview_rapor',
    user.id_sekolah,
    selectedTahun,
    selectedSemester,
    kurikulum,
    request.bobotConfig,
    students,
  ];
  const query = useQuery({
    // New cards for each opening: they are other documents, and marks may have changed.
    queryKey,
    queryFn: () => loadRaporData(request),
    staleTime: 'static',
    gcTime: 0,
    // Read again before printing: cards that say the same keep their addresses.
    structuralSharing: (shown, latest) =>
      shown && saidBy(shown as RaporData) === saidBy(latest as RaporData) ? shown : latest,
    // One further attempt after a failure, but none for a purged period, which has its own notice
    // below.
    retry: (count, error) => count < 1 && !(error instanceof PeriodPurged),
    networkMode: 'always',
    meta: { needsAnswer: true },
  });
  const { data } = query;
  const records = usePrintRecords(data?.records);

  const [mode, setMode] = useState<RaporMode>('PTS');
  // Kept for each mode apart: a format picked for PTS does not carry over to the semester report,
  // and comes back on return to PTS. The other choices are shared by both modes.
  const [formats, setFormats] = useState<Partial<Record<RaporMode, PtsConfig['format']>>>({});
  const [chosen, setChosen] = useState<Partial<CardView>>({});
  // Until the cards are loaded, the settings that came with the request fill in, so the choices
  // can be shown at once.
  const pts = data?.settings.pts ?? normalizePtsConfig(request.ptsConfig);
  const kop = data?.settings.kop ?? request.kopConfig;
  // Worked out once on opening, so the date on the cards does not change while the screen stays
  // open past midnight.
  const [today] = useState(() => formatLongDate(new Date()));
  // The order matters: defaults first, then what was chosen, then mode and format, which have
  // their own state and must win. A default that depends on loaded settings, such as the date
  // line, keeps following them until somebody changes it.
  const view: CardView = {
    jenjang: 'AUTO',
    tanggal: kop ? signedAt(kop, today) : today,
    kkm: null,
    withEkskul: false,
    withTtd: false,
    ...chosen,
    mode,
    format: formats[mode] ?? (mode === 'PTS' ? pts.format : pts.formatSemester),
  };
  const change = ({ format, ...others }: Partial<CardView>) => {
    // Format is split off and filed under the current mode; the rest is merged, so a change of one
    // field leaves the earlier ones standing.
    if (format) setFormats({ ...formats, [mode]: format });
    setChosen({ ...chosen, ...others });
  };
  // Nothing is read until signatures are switched on. While they load, the print button stays busy
  // so that cards do not go out without them.
  const signatures = useQuery({ ...loadStaffSignatures(user.id_sekolah), enabled: view.withTtd });

  /** While the cards still show an earlier choice. */
  const isBehind = useRef(false);
  const [isPrinting, setPrinting] = useState(false);

  async function print() {
    if (hasRefused()) return;
    setPrinting(true);
    // The finally below lifts the busy state on every way out: a check that says no, a failed
    // import or a failed print.
    try {
      const { OLD_PAPER } = await import('@/core/documents/hybridPrint');
      // Cards that the school has no record of need a connection.
      if (!(await isStillTrue(records.isStored ? OLD_PAPER : undefined, [queryKey]))) return;
      await printShown();
    } finally {
      setPrinting(false);
    }
  }

  async function printShown() {
    try {
      // Comes before the print call because a card's validation code counts only once the school
      // has its record. If storing fails, nothing is printed.
      if (!records.isStored) await records.store();
    } catch (error) {
      // Not awaited, so the button is released while the message is still open.
      void dialogService.fire({
        title: 'Rapor belum dapat dicetak',
        text: `${UNRECORDED} (${messageOf(error)})`,
        icon: 'error',
      });
      return;
    }
    const { hybridPrintElement } = await import('@/core/documents/hybridPrint');
    // Must be the last wait before the print call; a choice made while the records were being
    // stored has to reach the cards first.
    await isDrawn(isBehind);
    const kind = mode === 'PTS' ? 'PTS' : 'Semester';
    // Applies to the semester report alone, and runs before printing, so it does not depend on how
    // the print ends.
    if (mode !== 'PTS') records.noteFinal();
    await hybridPrintElement(AREA, `Rapor_${kind}_${first.nama || 'Siswa'}`, false, []);
  }

  return (
    <Panel
      open
      size="full"
      closesByButton
      onClose={onClose}
      title={`Cetak E-Raport (${kurikulum})`}
      note={
        students.length > 1
          ? `Cetak Massal (${students.length} Siswa)`
          : `${first.nama} - Kelas ${first.kelas ?? '-'}`
      }
      tools={
        <span className="hidden gap-2 pr-2 md:flex">
          <Badge tone="accent">{mode === 'PTS' ? 'Mode PTS / STS' : 'Mode Rapor Akhir'}</Badge>
          <Badge>
            Bobot {mode === 'PTS' ? 'PTS' : 'Semester'}:{' '}
            {describeBobot(data?.settings.bobot ?? request.bobotConfig, kurikulum, mode)}
          </Badge>
        </span>
      }
    >
      <PrintDesk
        first={<SegmentedControl wide label="Jenis rapor" options={MODES} value={mode} onChange={setMode} />}
        choices={
          <PrintChoices
            view={view}
            onChange={change}
            kkmMap={data?.settings.kkmMap ?? user.kkm_map ?? {}}
            kelas={first.kelas}
            isLoadingTtd={signatures.isFetching}
          />
        }
        action="Cetak Dokumen Rapor"
        onPrint={print}
        disabled={!data}
        busy={isPrinting || (Boolean(data) && (records.isStoring || (view.withTtd && signatures.isFetching)))}
      >
        {records.isFailed && (
          <Notice
            tone="attention"
            className="mb-4"
            action={
              <Button size="sm" onClick={() => records.store().catch(() => undefined)}>
                Coba lagi
              </Button>
            }
          >
            {UNRECORDED}
          </Notice>
        )}
        {isUnread(signatures) && view.withTtd && (
          <Notice
            tone="attention"
            className="mb-4"
            action={
              <Button size="sm" busy={signatures.isFetching} onClick={() => signatures.refetch()}>
                Coba lagi
              </Button>
            }
          >
            Tanda tangan pegawai belum bisa dimuat.
          </Notice>
        )}
        {data && (
          <AbsenceNotice
            period={{ idSekolah: user.id_sekolah, tahunAjaran: selectedTahun, semester: selectedSemester }}
            students={data.otherAbsences}
            reload={query.refetch}
          />
        )}
        {data && isYearEnd(mode, selectedSemester) && (
          <DecisionNotice
            students={data.cards.flatMap(({ rekap, student }) =>
              rekap.keputusan_akhir?.trim() ? [] : student,
            )}
          />
        )}
        {data ? (
          <Cards request={request} data={data} view={view} signatures={signatures.data} isBehind={isBehind} />
        ) : query.error instanceof PeriodPurged ? (
          <PeriodPurgedNotice />
        ) : query.isError ? (
          <ErrorState
            title="Rapor belum bisa disiapkan"
            text="Data belum terbaca lengkap, jadi tidak ada rapor yang dibuat. Periksa koneksi internet, lalu coba lagi."
            busy={query.isFetching}
            onRetry={() => query.refetch()}
          />
        ) : (
          <div role="status" className="mx-auto max-w-[210mm] space-y-3">
            <p className="text-center text-muted text-sm">Menyiapkan {students.length} Dokumen Rapor...</p>
            <Skeleton className="aspect-[210/297] w-full" />
          </div>
        )}
      </PrintDesk>
    </Panel>
  );
}

interface CardsProps {
  request: RaporRequest;
  data: RaporData;
  view: CardView;
  /**
   * Undefined until the registry has been read; the homeroom teacher's space then stays blank.
   */
  signatures: StaffSignatureRegistry | undefined;
  isBehind: RefObject<boolean>;
}

/** A class's cards are some 20,000 elements: they follow the choices a moment later, so that typing stays light. */
function Cards({ request, data, view: latest, signatures, isBehind }: CardsProps) {
  const { user, selectedSemester, selectedTahun, kurikulum } = request;
  const { cards, settings } = data;
  // The view is a new object at each render of the desk. As a string it is compared by content, so
  // a render that changes no choice does not start another delayed one.
  const chosen = JSON.stringify(latest);
  const key = useDeferredValue(chosen);
  // Has no dependency list on purpose of correctness: it must run after the urgent render, where
  // the two strings differ and the ref becomes true, and again after the delayed one, where they
  // match and it becomes false. The print path polls this ref.
  useLayoutEffect(() => {
    isBehind.current = key !== chosen;
  });
  // Keeps the same object as long as the string is the same. Only values that survive JSON may be
  // part of a view.
  const view = useMemo(() => JSON.parse(key) as CardView, [key]);
  const context = useMemo(
    () => ({ user, selectedSemester, selectedTahun, kurikulum, settings }),
    [user, selectedSemester, selectedTahun, kurikulum, settings],
  );
  return (
    <PaperView id={AREA}>
      {cards.map(card => (
        <RaporCard
          key={card.student.nis}
          card={card}
          context={context}
          view={view}
          waliTtd={view.withTtd ? signatures?.of(card.waliKelasNama) : undefined}
          kepsekTtd={view.withTtd ? principalSignature(settings.kop, signatures) : undefined}
        />
      ))}
    </PaperView>
  );
}
