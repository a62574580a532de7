import { statfsSync } from 'node:fs';

/** A journal without room stops the database for good: the last of the disk is left to it. */
const RESERVE = 200 * 1024 * 1024;

export function hasRoom(folder: string): boolean {
  const { bavail, bsize } = statfsSync(folder);
  return bavail * bsize >= RESERVE;
}

export const adviceOnRoom = (folder: string) =>
  `Disk hampir penuh, jadi tidak ada yang dapat disimpan. Kosongkan ruang untuk ${folder}; yang sudah tersimpan tetap ada.`;

/** The data was made from another form of the schema, and nothing leads from there to this one. */
export class OtherVersion extends Error {
  constructor(readonly migration: string) {
    super(`${migration} was changed after this database was made from it`);
  }
}

/** What whoever runs the server can do about a fault of its disk or data; undefined for any other fault. */
export function adviceOn(error: unknown, folder: string): string | undefined {
  // Typed as it stands, it deletes this data and no other.
  const startOver = `mulai baru dengan \`DATA_DIR='${folder}' npm run reset\`, yang menghapus datanya`;
  if (error instanceof OtherVersion)
    return `Data di ${folder} dibuat oleh versi TaviNelo yang lain (${error.migration} berbeda). Migrasi yang sudah diterapkan tidak pernah diubah: kembalikan berkas itu, dan tulis perubahannya sebagai migrasi baru, yang mengganti sebuah fungsi seutuhnya. Atau ${startOver}.`;
  const { code = '', message, path } = error as NodeJS.ErrnoException;
  if (code === 'ENOSPC' || code === '53100') return adviceOnRoom(folder);
  if (path && /^(EACCES|EPERM|EROFS)$/.test(code))
    return `Folder data ${folder} tidak dapat dipakai: Anda tidak berhak atas ${path}. Jadikan folder itu dan isinya milik Anda, atau pilih yang lain dengan DATA_DIR.`;
  if (!/^(XX|58)/.test(code) && !/^PGlite failed/.test(message) && !(error instanceof SyntaxError)) return;
  if (!hasRoom(folder)) return adviceOnRoom(folder);
  return `Data di ${folder} rusak. Hentikan TaviNelo dan kembalikan folder itu dari cadangan, atau ${startOver}.`;
}
