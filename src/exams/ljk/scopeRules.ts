import { coversAllClasses, parseAssignmentList } from '@/core/lib/assignments';
import { sortedClasses } from '@/core/lib/classNames';
import { comparePlain, uniqueSorted } from '@/core/lib/text';
import { isUserGlobalAdmin } from '@/core/session/roles';
import { homeroomClass, isDemoAccount, type SessionUser } from '@/core/session/sessionRecord';

const NONE = /^(-|\[\]|\{\}|null|undefined|)$/;
/** Words in place of a list, which stand for all classes. */
const NO_CLASS = /^(semua|umum|belum ada kelas)$/i;

const named = (names: readonly (string | null)[]): string[] =>
  names.flatMap(name => (name && !NONE.test(name.trim()) ? [name] : []));

interface Sources {
  account?: { kelas?: string | null; mapel?: string | null; role?: string | null } | null;
  session: SessionUser;
  timetable?: readonly { kelas: string | null; mapel: string | null }[];
  /** Those of the whole school, for whoever may choose them. */
  schoolClasses?: readonly string[];
  schoolSubjects?: readonly (string | null)[];
}

const isBlank = (value: string | null | undefined) => NONE.test((value ?? '').trim());

/** The classes and subjects that the account, else the session, and the timetable name. */
export function scopeOf(sources: Sources) {
  const { account, session, timetable = [], schoolClasses = [], schoolSubjects = [] } = sources;
  const pick = (field: 'kelas' | 'mapel') =>
    parseAssignmentList(isBlank(account?.[field]) ? session[field] : account![field], field);
  const own = named([
    ...pick('kelas'),
    ...parseAssignmentList(homeroomClass(session)),
    ...timetable.map(({ kelas }) => kelas),
  ]);
  const classes = sortedClasses([...own, ...schoolClasses]).filter(name => !NO_CLASS.test(name));
  const subjects = named([...pick('mapel'), ...timetable.map(({ mapel }) => mapel), ...schoolSubjects]);
  const mapels = uniqueSorted(subjects, comparePlain).filter(name => !/^semua$/i.test(name));
  const leads = isUserGlobalAdmin(account?.role || session.role);
  return {
    classes: classes.length === 0 && isDemoAccount(session.username, session.id_sekolah) ? ['X-1'] : classes,
    mapels: mapels.length > 0 ? mapels : ['Umum'],
    seesAll: leads || coversAllClasses(own),
    /** Leaders teach no subject of their own: they choose among the school's. */
    leads,
  };
}
