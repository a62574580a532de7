/*
 * Shows the school's students in a table and opens the panels that work on them. The students are
 * fetched once here and indexed into `book`, which the table, the promotion panel and the export
 * panel share. Filter, ticks and the open dialog live here as well, because panels change or read
 * what the table shows. A single `dialog` value says which panel is open, and setting it to null
 * closes that panel. Users without an editing role get the table, the student card and the F1
 * print, but none of the panels that write.
 */
import { useQuery } from '@tanstack/react-query';
import { ArrowUpFromLine, FileSpreadsheet, GraduationCap, Printer, UserPlus } from 'lucide-react';
import { type Key, useMemo, useState } from 'react';
import { writtenClasses } from '@/core/lib/kelasUtils';
import { normalizeRoles } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { useIsPhone } from '@/ui/useMediaQuery';
import { downloadImportTemplate } from './actions';
import { ExportPanel } from './ExportPanel';
import { F1Panel } from './F1Panel';
import { ImportPanel } from './ImportPanel';
import { PromotionPanel } from './PromotionPanel';
import { type ListedStudent, masterBook } from './queries';
import { StudentCard } from './StudentCard';
import { StudentForm } from './StudentForm';
import { StudentTable } from './StudentTable';
import { ALL_STUDENTS, indexBook } from './studentList';
import { TransferPanel } from './TransferPanel';

/** A principal looks into the book; the office writes in it. */
const MASTER_BOOK_EDITOR_ROLES = ['system_owner', 'super_admin', 'admin_akademik', 'admin_tu', 'staf_tu'];

/** What lies open above the list: one at a time. */
type MasterBookDialog =
  | { kind: 'detail' | 'print_f1' | 'transfer'; student: ListedStudent }
  | { kind: 'form'; student: ListedStudent | null }
  | { kind: 'upload' | 'promotion' | 'print' };

export function BukuIndukSiswa() {
  const user = useSession();
  // Split in two so that `MasterBook` can rely on a user in all its hooks; without a session
  // nothing is drawn.
  return user && <MasterBook user={user} />;
}

function MasterBook({ user }: { user: SessionUser }) {
  const idSekolah = user.id_sekolah;
  // One editing role among several is enough. The result governs the buttons, the class query and
  // whether the editing panels are mounted at all.
  const canEdit = normalizeRoles(user.role).some(role => MASTER_BOOK_EDITOR_ROLES.includes(role));
  const query = useQuery(masterBook(idSekolah));
  // Until the students arrive the book is an empty one. The memo depends on `query.data` and not
  // on the fallback array, which would be new at each render and force a new index every time.
  const book = useMemo(() => indexBook(query.data ?? []), [query.data]);
  // Only the form and the promotion panel use these names, so a viewer's session doesn't ask for
  // them. While they are loading, `names` holds just the classes found among the students.
  const written = useQuery({ ...writtenClasses(idSekolah), enabled: canEdit });
  // Of a class that is here twice the students' own spelling counts.
  const names = [...book.classes, ...(written.data ?? [])];
  // Lives above the table because a finished promotion sets it too, clearing the other criteria
  // and selecting the target class.
  const [filter, setFilter] = useState(ALL_STUDENTS);
  // Shared between the table, which sets the ticks, and the export panel, which reads and clears
  // them. The set is read-only: a change needs a new `Set`, or React wouldn't notice it.
  const [ticked, setTicked] = useState<ReadonlySet<Key>>(new Set());
  const [dialog, setDialog] = useState<MasterBookDialog | null>(null);
  const isPhone = useIsPhone();
  const close = () => setDialog(null);
  const add = () => setDialog({ kind: 'form', student: null });
  const upload = () => setDialog({ kind: 'upload' });
  // Gives a panel its student only while that panel is the open one. With `print_f1` open,
  // `studentIn('detail')` is null, so moving from the card to the print closes the card. For
  // `form`, null can also mean a new student, which is why `StudentForm` gets `open` separately.
  const studentIn = (kind: MasterBookDialog['kind']) =>
    dialog?.kind === kind && 'student' in dialog ? dialog.student : null;

  // Built once and placed by screen width: in the header on larger screens, in a scrolling strip
  // below it on a phone. In an empty book `classes[0]` is undefined, so the template is requested
  // without a class.
  const tools = (
    [
      ['Naik Kelas', GraduationCap, () => setDialog({ kind: 'promotion' })],
      ['Template', FileSpreadsheet, () => downloadImportTemplate(book.classes[0])],
      ['Cetak Data', Printer, () => setDialog({ kind: 'print' })],
      ['Upload', ArrowUpFromLine, upload],
    ] as const
  ).map(([name, icon, open]) => (
    <Button key={name} icon={icon} size={isPhone ? 'sm' : 'md'} onClick={open}>
      {name}
    </Button>
  ));

  return (
    <Page width="full">
      <PageHeader
        title="Buku Induk"
        note="Pusat administrasi, mutasi, & direktori murid."
        actions={
          canEdit ? (
            <>
              {!isPhone && tools}
              <Button variant="primary" icon={UserPlus} onClick={add}>
                Tambah Siswa
              </Button>
            </>
          ) : (
            <div>
              <Badge tone="info">Mode Lihat Saja</Badge>
            </div>
          )
        }
      />
      {isPhone && canEdit && <ScrollStrip label="Pekerjaan lain">{tools}</ScrollStrip>}
      <Card flush>
        <AsyncView query={query} errorTitle="Buku Induk belum bisa dimuat">
          {() => (
            <StudentTable
              book={book}
              filter={filter}
              onFilter={setFilter}
              ticked={ticked}
              onTick={setTicked}
              idSekolah={idSekolah}
              canEdit={canEdit}
              begin={
                canEdit && (
                  <span className="flex flex-wrap justify-center gap-2">
                    <Button icon={UserPlus} onClick={add}>
                      Tambah Siswa
                    </Button>
                    <Button icon={ArrowUpFromLine} onClick={upload}>
                      Upload
                    </Button>
                  </span>
                )
              }
              onOpen={(kind, student) => setDialog({ kind, student })}
            />
          )}
        </AsyncView>
      </Card>
      <StudentCard
        idSekolah={idSekolah}
        student={studentIn('detail')}
        onPrint={student => setDialog({ kind: 'print_f1', student })}
        onClose={close}
      />
      <F1Panel idSekolah={idSekolah} student={studentIn('print_f1')} onClose={close} />
      {canEdit && (
        <>
          <StudentForm
            idSekolah={idSekolah}
            open={dialog?.kind === 'form'}
            student={studentIn('form')}
            classes={names}
            onClose={close}
          />
          <TransferPanel idSekolah={idSekolah} student={studentIn('transfer')} onClose={close} />
          <ImportPanel idSekolah={idSekolah} open={dialog?.kind === 'upload'} onClose={close} />
          <PromotionPanel
            idSekolah={idSekolah}
            open={dialog?.kind === 'promotion'}
            book={book}
            names={names}
            onClose={close}
            // What has just been moved is what one wants to see.
            onMoved={kelas => setFilter({ ...ALL_STUDENTS, kelas })}
          />
          <ExportPanel
            idSekolah={idSekolah}
            open={dialog?.kind === 'print'}
            book={book}
            ticked={ticked}
            onUntick={() => setTicked(new Set())}
            onClose={close}
          />
        </>
      )}
    </Page>
  );
}
