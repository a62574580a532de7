/*
 * Puts together the grade entry page for the signed-in teacher: one student at a time, a whole
 * class, or the care of saved evaluations, one tab for each. The three tabs work on a single grade
 * book made here, and the import and evaluation-care hooks are built on that same book, so a
 * class, subject or period chosen in one tab holds in the others. State that must outlive a tab,
 * such as the picked student, is kept here too. The page also warns before unsaved scores are lost
 * and decides when the feature tour may open by itself.
 */
import { Compass, FolderCog, LayoutGrid, UserRound, X } from 'lucide-react';
import { lazy, Suspense, useCallback, useEffect, useState } from 'react';
import { usePlace } from '@/core/app/usePlace';
import type { StudentHit } from '@/core/backend/personSearch';
import { SEMESTERS } from '@/core/lib/period';
import { useTahunAjaranOptions } from '@/core/lib/yearOptions';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { useNilaiExcelTour, useTourAtOnce } from '@/core/tours/useFeatureTour';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { ChoiceChips } from '@/ui/ChoiceChips';
import { Combobox } from '@/ui/Combobox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { IconButton } from '@/ui/IconButton';
import { Notice } from '@/ui/Notice';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { SkeletonList } from '@/ui/Skeleton';
import { Tabs } from '@/ui/Tabs';
import { useIsPhone } from '@/ui/useMediaQuery';
import { kkmForClass } from '../shared/kkm';
import { ClassGrades } from './ClassGrades';
import { SavedGrades } from './SavedGrades';
import { SingleGrade } from './SingleGrade';
import { useEvaluationCare } from './useEvaluationCare';
import { type GradeTab, useGradeBook } from './useGradeBook';
import { useGradeImport } from './useGradeImport';

/**
 * React's lazy needs a module with a default export, so the named export is handed over as one.
 * The tour's code is only fetched once the element below is rendered, which a user who has
 * completed the tour and does not reopen it never causes.
 */
const TourNilaiExcel = lazy(async () => ({
  default: (await import('./TourNilaiExcel')).TourNilaiExcel,
}));

/** A principal of a large school would have to look through four lines of them. */
const MOST_CHIPS = 20;

export function InputNilai() {
  const teacher = useSession();
  // Without a session nothing is rendered. The key makes React build the page afresh when another
  // user signs in, so the picked student and the typed evaluation name of the former one are not
  // carried over.
  return teacher && <TeacherGrades key={teacher.username} teacher={teacher} />;
}

function TeacherGrades({ teacher }: { teacher: SessionUser }) {
  const [tab, setTab] = usePlace<GradeTab>('tab', 'scanner');
  // Held here and not in SingleGrade, which is unmounted when the tab changes. The pass mark and
  // the idle check below read it as well.
  const [student, setStudent] = useState<StudentHit | null>(null);
  // Apart from the name typed for the class grid. It is not cleared after a save, so a row of
  // students can be given scores for the same evaluation without typing it again.
  const [singleName, setSingleName] = useState('Tugas Harian');
  const book = useGradeBook(teacher, tab);
  const imports = useGradeImport(book);
  const care = useEvaluationCare(book);
  const tour = useNilaiExcelTour();
  const { scope, draft, changed } = book;
  const years = useTahunAjaranOptions(scope.id_sekolah, scope.tahun_ajaran);
  const isUnsaved = changed.size > 0;
  const isPhone = useIsPhone();

  // The browser asks before the page is closed or reloaded, but only while there are changed
  // scores. The listener is taken off as soon as the last change is saved or dropped, since
  // otherwise every departure would raise the question.
  useEffect(() => {
    if (!isUnsaved) return;
    const ask = (event: BeforeUnloadEvent) => event.preventDefault();
    window.addEventListener('beforeunload', ask);
    return () => window.removeEventListener('beforeunload', ask);
  }, [isUnsaved]);

  // The tour may only open by itself when it interrupts nothing: no student picked, no import
  // running or waiting in its summary, no evaluation being worked on. The purge state is compared
  // with false rather than negated, so that an answer still undefined does not count as idle.
  const isIdle =
    book.isPurged === false &&
    !student &&
    !imports.summary &&
    !imports.isImporting &&
    !care.isBusy &&
    tab !== 'kelola';
  const { startTour } = tour;
  useTourAtOnce(tour, isIdle);
  // Both callbacks go to the tour, which rebuilds its list of steps whenever one of them changes
  // identity. Inline functions would rebuild it on each render of this page.
  const showKelas = useCallback(() => setTab('kelas'), [setTab]);
  const showKelola = useCallback(() => setTab('kelola'), [setTab]);

  // A picked student is measured by the pass mark of their own class, which may differ from the
  // class chosen for the grid. With 7A chosen and a student of 8B picked, the note shows the mark
  // of 8B; on the other tabs it shows that of the book.
  const kkm =
    tab === 'scanner' && student ? kkmForClass(student.kelas, teacher.kkm_map, scope.mapel) : book.kkm;
  const news = (text: string) => (tour.isCompleted ? undefined : text);
  // Shared by both kinds of class picker. An empty class name becomes null, so that no option is
  // marked as chosen.
  const choice = {
    label: 'Pilih Kelas Target',
    options: book.classes,
    value: scope.kelas || null,
    className: 'mb-4',
  };
  // Exactly 20 classes still appear as chips; from 21 on a searchable box takes over. That box can
  // hand back an empty value, which is ignored so that a chosen class is not lost. Its className
  // stands after the spread and therefore replaces the shared one.
  const classes =
    book.classes.length > MOST_CHIPS ? (
      <Combobox {...choice} onChange={kelas => kelas && book.setKelas(kelas)} className="mb-4 sm:max-w-72" />
    ) : (
      <ChoiceChips {...choice} onChange={book.setKelas} empty="Belum ada kelas" />
    );
  // Each dropdown changes one half of the period and spreads the other half back in. The same
  // element goes into the header on a wide screen and into the terms block on a phone.
  const period = (
    <>
      <CustomDropdown
        aria-label="Tahun Ajaran"
        options={years}
        value={scope.tahun_ajaran}
        onChange={tahun_ajaran => book.setPeriod({ ...book.period, tahun_ajaran })}
      />
      <CustomDropdown
        aria-label="Semester"
        options={SEMESTERS}
        value={book.period.semester}
        onChange={semester => book.setPeriod({ ...book.period, semester })}
      />
    </>
  );

  const passMark = (
    <p className="text-muted text-xs sm:text-sm">
      <b>INFO KKM:</b> Sistem otomatis menyorot merah nilai di bawah KKM ({kkm}).
    </p>
  );
  // This is false on a wide screen, where the header holds the period and the pass mark stands
  // under it. On the phone's class tab it is left to ClassGrades to place.
  const terms = isPhone && (
    <div className="space-y-3">
      <div className="grid grid-cols-[repeat(auto-fit,minmax(7.25rem,1fr))] gap-2">{period}</div>
      {passMark}
    </div>
  );
  // There the scores come first; but a closed period must be left again.
  const areTermsFolded = tab === 'kelas' && !book.isPurged;

  // The purge check sits inside AsyncView, so a closed period replaces the content of every tab
  // while the tabs and the period pickers stay usable. A count of 0 evaluations becomes undefined,
  // which leaves the Kelola tab without a number.
  return (
    <Page>
      <PageHeader
        title="Input Nilai Siswa"
        note="Scan ID Card atau input massal per kelas."
        actions={
          isPhone ? (
            <IconButton icon={Compass} label="Panduan Fitur" onClick={startTour} />
          ) : (
            <>
              {period}
              <Button
                variant="ghost"
                icon={Compass}
                title="Putar Panduan Fitur Baru Input Nilai (Excel & Kelola)"
                onClick={startTour}
              >
                Panduan Fitur
                {!tour.isCompleted && (
                  <Badge tone="accent" className="animate-pulse">
                    BARU
                  </Badge>
                )}
              </Button>
            </>
          )
        }
      />
      {!isPhone && passMark}
      {tab === 'kelas' && draft.isRestored && isUnsaved && (
        <Notice
          tone="attention"
          action={
            <span className="flex items-center gap-1">
              <Button size="sm" onClick={book.discard}>
                Buang
              </Button>
              <IconButton icon={X} size="sm" label="Tutup pemberitahuan" onClick={book.hideRestored} />
            </span>
          }
        >
          <b>DRAFT DIPULIHKAN:</b> Input nilai sebelumnya yang belum tersimpan telah dimuat ulang.
        </Notice>
      )}
      <Tabs
        value={tab}
        onChange={setTab}
        tabs={[
          { value: 'scanner', label: 'Individu', icon: UserRound },
          {
            value: 'kelas',
            label: 'Kelas',
            icon: LayoutGrid,
            id: 'tour-nilai-tab-kelas',
            news: news('Fitur Baru: Template & Upload Excel'),
          },
          {
            value: 'kelola',
            label: 'Kelola',
            icon: FolderCog,
            id: 'tour-nilai-tab-kelola',
            count: book.evaluations.length || undefined,
            news: news('Fitur Baru: Kelola & Ubah Nama Evaluasi'),
          },
        ]}
      >
        {terms && !areTermsFolded && <div className="mb-4">{terms}</div>}
        <AsyncView
          query={book.options}
          isEmpty={() => false}
          loading={<SkeletonList rows={3} />}
          errorTitle="Daftar kelas belum bisa dimuat"
        >
          {() =>
            book.isPurged ? (
              <Card>
                <PeriodPurgedNotice />
              </Card>
            ) : (
              <>
                {tab !== 'scanner' && classes}
                {tab === 'scanner' && (
                  <SingleGrade
                    book={book}
                    student={student}
                    onStudent={setStudent}
                    jenis={singleName}
                    onJenis={setSingleName}
                  />
                )}
                {tab === 'kelas' && (
                  <ClassGrades
                    book={book}
                    imports={imports}
                    care={care}
                    terms={terms}
                    isTourOpen={tour.isOpen}
                    onTour={startTour}
                  />
                )}
                {tab === 'kelola' && (
                  <SavedGrades
                    book={book}
                    care={care}
                    onTour={startTour}
                    onEdit={jenis => {
                      // Scores are edited in the class grid, so both calls are needed: opening the
                      // evaluation alone would leave the user on the Kelola tab.
                      book.openEvaluation(jenis);
                      setTab('kelas');
                    }}
                  />
                )}
              </>
            )
          }
        </AsyncView>
      </Tabs>
      {/* Fetched along with the page's data, so that nobody has begun to work when it opens. */}
      {(tour.isOpen || !tour.isCompleted) && (
        <Suspense>
          <TourNilaiExcel
            isOpen={tour.isOpen}
            onClose={() => tour.setIsOpen(false)}
            onComplete={tour.markCompleted}
            onSelectKelasTab={showKelas}
            onSelectKelolaTab={showKelola}
          />
        </Suspense>
      )}
    </Page>
  );
}
