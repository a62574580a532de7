// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { PAGES } from '../src/core/app/pageTable.ts';
import { mayOpenPath } from '../src/core/app/RoleGuard.tsx';
import type { SessionUser } from '../src/core/session/sessionRecord.ts';
import { filterLauncherModules } from '../src/home/launcher/modules.ts';
import { barMenu, barSlots, officeMenu } from '../src/home/office/officeMenu.ts';

/** What leads on from a page: its own buttons and links, shown to whoever may open what they lead to. */
const ON_PAGES: [from: string, to: string][] = [
  // The information centre's link.
  ['/', '/kalender'],
  ['/e-office', '/pengaturan'],
  ['/absensi', '/absensi/pengaturan'],
  ['/bk', '/bk/sesi'],
  ['/games', '/bank-soal'],
  ['/ljk', '/bank-soal'],
  ['/bank-soal', '/bank-soal/editor'],
  ['/inventaris', '/inventaris/lapor-rusak'],
];

/** Kept for old links: the same screens as the first path. */
const SECOND_ADDRESSES = ['/dashboard-guru', '/tugas'];

/**
 * Goes into the record and to officeMenu alike, so that both speak of the same school.
 */
const SCHOOL = 'SMA Nusantara';

/** Pages that ask for more than a role, and whom they are for. */
const OWN_RULES: Record<string, (record: SessionUser) => boolean> = {
  '/walikelas': ({ role, waliKelas }) => role.includes('wali_kelas') || waliKelas !== '-',
  '/tatib': ({ role }) => /tatib|bk|kep|owner|admin$/.test(role),
};

// A row is a role and, if given, a class. Without one waliKelas becomes "-", which the rule for
// /walikelas reads as no class; hence guru stands here twice.
it.each([
  ['system_owner'],
  ['super_admin'],
  ['kepala_sekolah'],
  ['kepsek'],
  ['admin_akademik'],
  ['admin_tu'],
  ['staf_tu'],
  ['guru'],
  ['guru', 'X-1'],
  ['wali_kelas', 'X-1'],
  ['guru_piket'],
  ['guru_bk'],
  ['tatib'],
  ['sarpras'],
  ['admin_keuangan'],
  ['bendahara'],
  ['kasir'],
  ['siswa'],
])('%s %s finds a way to each page that is open, and none to a closed one', (role, waliKelas = '-') => {
  const record = { role, waliKelas, id_sekolah: 'S1', nama_sekolah: SCHOOL } as SessionUser;
  // Both have to agree: the role guard, and the page's own rule where it has one.
  const isOpen = (path: string) => mayOpenPath(record, path) && (OWN_RULES[path]?.(record) ?? true);
  const cards = filterLauncherModules(record).map(({ path }) => path as string);
  const menu = officeMenu(record, SCHOOL);
  const atDesk = menu.flatMap(({ items }) => items).map(({ path }) => path as string);
  const slots = barSlots(record);
  const onPhone = [...slots, ...barMenu(menu, slots).flatMap(({ items }) => items)].map(({ path }) => path);

  // Desk and phone are walked separately, so a page that only one of them leads to is reported for
  // the other.
  for (const office of [atDesk, onPhone]) {
    expect([...cards, ...office].filter(path => !isOpen(path))).toEqual([]);
    const found = new Set<string>(['/', ...cards]);
    // A Set's loop also visits what is added while it runs, so one pass follows whole chains: from
    // /games to /bank-soal and on to /bank-soal/editor. It ends because a path already found isn't
    // added twice.
    for (const page of found) {
      for (const [from, to] of ON_PAGES) if (from === page && isOpen(to)) found.add(to);
      // The office menu can be used only from a page that stands in the office frame, so its
      // entries count once such a page is reached.
      if (PAGES[page as keyof typeof PAGES].frame === 'office') for (const path of office) found.add(path);
    }
    const open = Object.keys(PAGES).filter(path => isOpen(path) && !SECOND_ADDRESSES.includes(path));
    // What remains is open to this role, yet nothing leads there.
    expect(open.filter(path => !found.has(path))).toEqual([]);
  }
});
