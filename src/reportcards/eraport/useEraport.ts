import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { queryClient } from '@/core/backend/queryClient';
import { useIsPurged } from '@/core/lib/schoolPeriods';
import { usePeriod } from '@/core/lib/usePeriod';
import type { SessionUser } from '@/core/session/sessionRecord';
import { kkmForClass } from '@/grades/shared/kkm';
import { type Kurikulum, loadEraportConfig, type ReportSettings } from '../reportSettings';
import { canManageSettings } from '../rules/access';
import type { Scope } from '../rules/readiness';
import { eraportStats, loadClassStudents, loadEraportClasses, type ReportScope, readiness } from './queries';

interface Period {
  tahunAjaran?: string;
  semester?: string;
}

/** What the user works on, and the data behind it. */
export function useEraport(user: SessionUser) {
  const { id_sekolah: idSekolah } = user;
  const canManage = canManageSettings(user.role);
  const options = loadEraportConfig(idSekolah);
  const config = useQuery(options);
  const settings = config.data;

  // A period holds as long as the settings that it was chosen under: new ones bring the school's own back.
  const [chosenPeriod, setChosenPeriod] = useState<{ period: Period; under: ReportSettings | undefined }>();
  const chosen = chosenPeriod?.under === settings ? chosenPeriod?.period : undefined;
  const [running] = usePeriod();
  const tahunAjaran = chosen?.tahunAjaran ?? running.tahun_ajaran;
  const semester = chosen?.semester ?? running.semester;
  const [ownKurikulum, setKurikulum] = useState<Kurikulum>();
  const kurikulum = ownKurikulum ?? settings?.kurikulum ?? 'MERDEKA';

  const classes = useQuery(loadEraportClasses(user, { tahun_ajaran: tahunAjaran, semester }));
  const [chosenKelas, setKelas] = useState('');
  const names = classes.data ?? [];
  // Only those who look after the whole school may have no class open.
  const kelas = canManage || names.includes(chosenKelas) ? chosenKelas : (names[0] ?? '');

  const ownMarks = settings && Object.keys(settings.kkm).length > 0 ? settings.kkm : user.kkm_map;
  const scope: ReportScope = {
    idSekolah,
    tahunAjaran,
    semester,
    kelas,
    kurikulum,
    bobotConfig: settings?.bobot ?? null,
    kkmMap: ownMarks ?? {},
  };
  // With other weights all figures would be made twice.
  const isPurged = useIsPurged(idSekolah, { tahun_ajaran: tahunAjaran, semester });
  const isReady = Boolean(settings) && (canManage || kelas !== '') && !isPurged;
  const stats = useQuery({ ...eraportStats(scope), enabled: isReady });
  const students = useQuery({ ...loadClassStudents(scope), enabled: kelas !== '' && !isPurged });
  const [report, setReport] = useState<Scope>('SEMESTER');
  const roll = students.data ?? [];
  const audit = useQuery({
    ...readiness(scope, roll, report, settings?.pts.sumberNilai ?? 'bobot'),
    // Report cards are made by the class.
    enabled: isReady && kelas !== '' && roll.length > 0,
  });

  return {
    user,
    canManage,
    config,
    /** The semester's daily rows are gone: the archive alone tells what its cards said. */
    isPurged,
    scope,
    setPeriod: (change: Period) => setChosenPeriod({ period: { ...chosen, ...change }, under: settings }),
    setKurikulum,
    setKelas,
    classes,
    /** The pass mark of the class. */
    kkm: kkmForClass(kelas, scope.kkmMap),
    stats,
    students,
    report,
    setReport,
    audit,
    /** Takes over what a dialog has changed. New weights or a new letterhead bring the school's own period back. */
    changeSettings(change: Partial<ReportSettings>) {
      const next = queryClient.setQueryData(options.queryKey, old => old && { ...old, ...change });
      const isForPeriod = 'bobot' in change || 'kop' in change;
      if (chosen && !isForPeriod) setChosenPeriod({ period: chosen, under: next });
    },
  };
}

export type Eraport = ReturnType<typeof useEraport>;
