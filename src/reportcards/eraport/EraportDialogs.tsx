/*
 * Turns the dashboard's single open-dialog value into the matching modal and hands it the slice of
 * eraport state and report settings it works on. The value is a union keyed by name, so a dialog
 * that needs a student, a list of students or a figure type carries it along. Control comes back
 * through three routes: closing is left to the parent, onOpen replaces the current dialog with
 * another, and saved values go into changeSettings so that the page uses them at once. Only one
 * dialog can stand at a time, because there is only one value.
 */
import { Suspense } from 'react';
import { screen } from '@/core/app/screen';
import { queryClient } from '@/core/backend/queryClient';
import type { ReportSettings } from '../reportSettings';
import type { ListedStudent } from '../rules/classStats';
import type { Eraport } from './useEraport';

/**
 * The overview tiles set this value and the KPI dialog receives it unchanged as its type, so a new
 * kind needs a tile there and support in that modal.
 */
export type KpiType = 'siswa' | 'mapel' | 'atensi';

/** The dialog that stands over the dashboard. */
export type OpenDialog =
  | { name: 'bobot' | 'format' | 'kop' | 'tp' | 'ttd' | 'tutup' }
  | { name: 'cetak'; students: readonly ListedStudent[] }
  | { name: 'kpi'; type: KpiType }
  | { name: 'rekap' | 'transkrip'; student: ListedStudent };

/**
 * The screens are declared at module level so that each keeps one component identity. Created
 * during a render, they would be new types every time and an open modal would lose its state.
 */
const EraportBobotModal = screen(() => import('../bobot/EraportBobotModal'), 'EraportBobotModal');
const EraportKopModal = screen(() => import('../ttd/EraportKopModal'), 'EraportKopModal');
const EraportKpiDetailModal = screen(() => import('../kpi/EraportKpiDetailModal'), 'EraportKpiDetailModal');
const EraportPtsConfigModal = screen(
  () => import('../format/EraportPtsConfigModal'),
  'EraportPtsConfigModal',
);
const EraportRekapModal = screen(() => import('../rekap/EraportRekapModal'), 'EraportRekapModal');
const EraportTpModal = screen(() => import('../tp/EraportTpModal'), 'EraportTpModal');
const EraportTranskripModal = screen(
  () => import('../transkrip/EraportTranskripModal'),
  'EraportTranskripModal',
);
const EraportTtdModal = screen(() => import('../ttd/EraportTtdModal'), 'EraportTtdModal');
const TemplateRaporPrint = screen(() => import('../rapor/TemplateRaporPrint'), 'TemplateRaporPrint');
const TutupSemesterModal = screen(() => import('../tutupSemester/TutupSemesterModal'), 'TutupSemesterModal');

/**
 * The parent mounts this only while a dialog is open, which is why dialog is not optional. onOpen
 * is here so that one dialog can lead to another, as the KPI detail leads to a student's recap.
 */
interface EraportDialogsProps {
  dialog: OpenDialog;
  eraport: Eraport;
  settings: ReportSettings;
  onOpen: (dialog: OpenDialog) => void;
  onClose: () => void;
}

/** Each dialog's code is fetched when it is first opened. */
export function EraportDialogs(props: EraportDialogsProps) {
  // The boundary has no fallback, so nothing is drawn while a modal's code loads. Keeping it
  // around the dialog alone leaves the dashboard on screen meanwhile.
  return (
    <Suspense>
      <Dialog {...props} />
    </Suspense>
  );
}

function Dialog({ dialog, eraport, settings, onOpen, onClose }: EraportDialogsProps) {
  const { user, scope, canManage, changeSettings } = eraport;
  const { kelas, semester, tahunAjaran, kurikulum } = scope;
  const { id_sekolah: idSekolah } = user;
  // Being rendered at all means being open, so isOpen is constantly true and closing works by the
  // parent dropping the dialog value.
  const frame = { isOpen: true, onClose };
  // There is no default branch: a name added to OpenDialog needs a case here, or the function ends
  // without returning a modal.
  switch (dialog.name) {
    case 'rekap':
      return (
        <EraportRekapModal
          {...frame}
          student={dialog.student}
          user={user}
          selectedSemester={semester}
          selectedTahun={tahunAjaran}
          kurikulum={kurikulum}
          bobotConfig={settings.bobot}
        />
      );
    // The print template takes no isOpen, so it gets onClose alone instead of the shared frame. It
    // prints exactly the students carried in the dialog value, in that order.
    case 'cetak':
      return (
        <TemplateRaporPrint
          students={dialog.students}
          user={user}
          selectedSemester={semester}
          selectedTahun={tahunAjaran}
          kurikulum={kurikulum}
          bobotConfig={settings.bobot}
          kopConfig={settings.kop}
          customTpConfig={settings.tp}
          tpMode={settings.tpMode}
          ptsConfig={settings.pts}
          onClose={onClose}
        />
      );
    // Unlike the recap, the transcript is given no semester or year, so the chosen period does not
    // reach it.
    case 'transkrip':
      return (
        <EraportTranskripModal
          {...frame}
          student={dialog.student}
          user={user}
          kurikulum={kurikulum}
          bobotConfig={settings.bobot}
        />
      );
    // The modal gets the whole stats query, not just its data. Students can be picked only when a
    // class is chosen; with kelas empty the handler is undefined, since the lookup below relies on
    // that class's student list.
    case 'kpi':
      return (
        <EraportKpiDetailModal
          {...frame}
          type={dialog.type}
          statsData={eraport.stats}
          selectedKelas={kelas}
          selectedSemester={semester}
          selectedTahun={tahunAjaran}
          onSelectStudent={
            kelas
              ? nis => {
                  // The modal reports only a nis, while the recap needs the full listed student.
                  // If the list has not loaded or holds no such nis, the click does nothing.
                  const student = eraport.students.data?.find(listed => listed.nis === nis);
                  if (student) onOpen({ name: 'rekap', student });
                }
              : undefined
          }
        />
      );
    // The new weights always take effect on the page, but schoolBobot changes only when isStored
    // is true. Spreading false adds no key: isStored false gives { bobot }, true gives { bobot,
    // schoolBobot: bobot }.
    case 'bobot':
      return (
        <EraportBobotModal
          {...frame}
          activeKurikulum={kurikulum}
          initialConfig={settings.bobot}
          idSekolah={idSekolah}
          stored={settings.schoolBobot}
          onSave={(bobot, isStored) => changeSettings({ bobot, ...(isStored && { schoolBobot: bobot }) })}
        />
      );
    // Saves follow the same pattern as the weights: pts changes every time, schoolPts only for a
    // stored save.
    case 'format':
      return (
        <EraportPtsConfigModal
          {...frame}
          idSekolah={idSekolah}
          initialConfig={settings.pts}
          bobotConfig={settings.bobot}
          activeKurikulum={kurikulum}
          stored={settings.schoolPts}
          onSave={(pts, isStored) => changeSettings({ pts, ...(isStored && { schoolPts: pts }) })}
        />
      );
    // Subject names come from the class statistics, so the list is empty until those have loaded.
    // The bank and its mode are saved through separate callbacks, and each leaves the other
    // setting as it was.
    case 'tp':
      return (
        <EraportTpModal
          {...frame}
          user={user}
          selectedKelas={kelas}
          selectedSemester={semester}
          availableMapel={eraport.stats.data?.detailMapel.map(({ mapel }) => mapel) ?? []}
          bank={settings.tp}
          mode={settings.tpMode}
          canManageMode={canManage}
          allowedClasses={eraport.classes.data ?? []}
          onSave={tp => changeSettings({ tp })}
          onModeChange={tpMode => changeSettings({ tpMode })}
        />
      );
    // The signature dialog also reports letterhead changes, so it writes the same kop setting as
    // the letterhead dialog below.
    case 'ttd':
      return (
        <EraportTtdModal {...frame} idSekolah={idSekolah} onKopUpdated={kop => changeSettings({ kop })} />
      );
    case 'kop':
      return (
        <EraportKopModal {...frame} idSekolah={idSekolah} onConfigUpdated={kop => changeSettings({ kop })} />
      );
    // Once the semester is closed every cached query is invalidated, not just those of this page.
    // The officer's name uses || so that an empty nama moves on to username, and then to 'Admin'.
    case 'tutup':
      return (
        <TutupSemesterModal
          {...frame}
          idSekolah={idSekolah}
          defaultTahunAjaran={tahunAjaran}
          defaultSemester={semester}
          defaultKkm={eraport.kkm}
          kurikulum={kurikulum}
          namaPetugas={user.nama || user.username || 'Admin'}
          onCompleted={() => void queryClient.invalidateQueries()}
        />
      );
  }
}
