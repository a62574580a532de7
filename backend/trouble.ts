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
    super(
      `${migration} was changed after this database was made from it. Put the change into a new migration, or start over with \`npm run reset\`, which deletes the data.`,
    );
  }
}

/** What whoever runs the server can do about a fault of its disk or data; undefined for any other fault. */
export function adviceOn(error: unknown, folder: string): string | undefined {
  if (error instanceof OtherVersion)
    return `Data di ${folder} dibuat oleh versi TaviNelo yang lain (${error.migration} berbeda). Kembali ke versi itu, atau mulai baru dengan \`npm run reset\`, yang menghapus datanya.`;
  const { code = '', message } = error as { code?: string; message: string };
  if (code === 'ENOSPC' || code === '53100') return adviceOnRoom(folder);
  if (!/^(XX|58)/.test(code) && !/^PGlite failed/.test(message) && !(error instanceof SyntaxError)) return;
  if (!hasRoom(folder)) return adviceOnRoom(folder);
  return `Data di ${folder} rusak. Hentikan TaviNelo dan kembalikan folder itu dari cadangan, atau mulai baru dengan \`npm run reset\`, yang menghapus datanya.`;
}
