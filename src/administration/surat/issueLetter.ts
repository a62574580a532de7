import { dialogService } from '@/core/app/dialogService';
import type { RestsOn } from '@/core/backend/readAnew';
import { hybridDownloadBlob, hybridDownloadPdf } from '@/core/documents/hybridDownload';
import { spokenDay, todayWib } from '@/core/lib/dates';
import { publicAddress } from '@/core/lib/publicAddress';
import { randomUuid } from '@/core/lib/uuid';
import { isComplete, type Letter, type LetterKind, letterFile, letterWords } from './letterKinds';
import { blankLetterNumber, letterYear, nextLetterNumber } from './letterNumber';
import type { PrintStyle } from './letterPdf';
import type { LetterTemplateRef } from './letterSettings';
import { logOutgoingLetter, readTemplateBytes, storeIssuedLetter } from './mutations';
import { countOutgoing, type Letters, receiverOf } from './queries';

export interface LetterDesk {
  idSekolah: string;
  letters: Letters;
  style: PrintStyle;
}

const succeeded = (text: string) => dialogService.toast('Berhasil!', 'success', text);

/** Only a Word document can be filled; other files in a letter's slot are samples to look at. */
export const fillsSlot = (template: LetterTemplateRef | undefined): template is LetterTemplateRef =>
  Boolean(template?.type?.includes('wordprocessingml'));

async function draw(kind: LetterKind, letter: Letter, { letters, style }: LetterDesk, id: string) {
  const nomor = letter.nomor.trim() || blankLetterNumber(kind.blankCode, letterYear(letter.tanggal));
  const { letterPdf } = await import('./letterPdf');
  const address = publicAddress(`/validasi/${id}`);
  const pdf = await letterPdf({ kind, letter, nomor, address, style, ...letters });
  return { nomor, pdf };
}

/** The letter as it would be printed; nothing is stored. */
export async function previewLetter(
  kind: LetterKind,
  letter: Letter,
  desk: LetterDesk,
): Promise<Blob | null> {
  if (!isComplete(kind, letter)) return null;
  return (await draw(kind, letter, desk, randomUuid())).pdf.output('blob');
}

/** A Word template with its codes replaced; null when the template is at fault. */
async function fillWordTemplate(
  template: LetterTemplateRef,
  values: Record<string, string>,
): Promise<Blob | null> {
  try {
    const [{ fillTemplate }, bytes] = await Promise.all([
      import('./wordTemplate'),
      readTemplateBytes(template),
    ]);
    return fillTemplate(bytes, values);
  } catch (error) {
    console.error('Gagal memproses template Word:', error);
    const text = 'Gagal memproses template Word. Pastikan format tag penulisan benar.';
    void dialogService.fire('Error', text, 'error');
    return null;
  }
}

/** A letter with a number goes out, whatever has changed since it was entered: above all the register itself. */
const ISSUED: RestsOn = [];

/**
 * Enters a letter with its number. Two people who write at the same time are offered the same one: the second hears of it,
 * and may take it all the same.
 */
export async function enterWithNumber(
  idSekolah: string,
  nomor: string,
  enter: (nomor_sama: boolean) => Promise<boolean>,
): Promise<boolean> {
  if (await enter(false)) return true;
  const receiver = (await receiverOf(idSekolah, nomor).catch(() => undefined)) ?? '-';
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Nomor Surat Sudah Dipakai',
    text: `Nomor ${nomor} sudah dipakai surat untuk ${receiver}. Terbitkan surat ini dengan nomor yang sama?`,
    confirmButtonText: 'Ya, Terbitkan',
    showCancelButton: true,
    cancelButtonText: 'Ganti Nomor',
  });
  return isConfirmed && enter(true);
}

/**
 * Issues one of the built-in letters: drawn, stored, registered and handed over. False when it was not. Issued again after
 * a lost answer, it is the same letter by its `id`.
 */
export async function issueLetter(
  kind: LetterKind,
  letter: Letter,
  desk: LetterDesk,
  id: string,
): Promise<boolean> {
  const { idSekolah, letters } = desk;
  const { nama } = letter.person;
  const template = letters.templates[kind.key];
  if (fillsSlot(template)) {
    const document = await fillWordTemplate(template, letterWords(kind, letter));
    const { tanggal } = letter;
    const nomor = letter.nomor.trim();
    const isEntered =
      document &&
      (await enterWithNumber(idSekolah, nomor, nomor_sama =>
        logOutgoingLetter(idSekolah, { nomor, nomor_sama, tanggal, perihal: kind.subject, tujuan: nama }),
      ));
    if (!isEntered) return false;
    await hybridDownloadBlob(document, letterFile(kind.fileName, nama, 'docx'), ISSUED);
    succeeded(`${kind.done.word} untuk ${nama} berhasil dicetak!`);
    return true;
  }
  const { nomor, pdf } = await draw(kind, letter, desk, id);
  const file_name = letterFile(kind.fileName, nama, 'pdf');
  const isEntered = await enterWithNumber(idSekolah, nomor, nomor_sama =>
    storeIssuedLetter(
      {
        id,
        id_sekolah: idSekolah,
        nomor_surat: nomor,
        nomor_sama,
        file_name,
        asal_tujuan: nama,
        perihal: kind.subject,
        tanggal: letter.tanggal || todayWib(),
        verifikator: letters.settings.namaKepsek,
      },
      pdf.output('blob'),
    ),
  );
  if (!isEntered) return false;
  await hybridDownloadPdf(pdf, file_name, ISSUED);
  succeeded(`${kind.done.pdf} untuk ${nama} berhasil dicetak!`);
  return true;
}

const FREE_CODE = '421';

/** The value of the first of these codes that the template has; null when it has none of them. */
const firstOf = (values: Record<string, string>, words: readonly string[]): string | null =>
  words.map(word => values[word]).find(value => value !== undefined) ?? null;

/** A day as letters say it ("15 Januari 2027"); the register keeps it as it was chosen. */
const asWritten = (values: Record<string, string>) =>
  Object.fromEntries(
    Object.entries(values).map(([word, value]) => [
      word,
      /^\d{4}-\d\d-\d\d$/.test(value) ? spokenDay(value) : value,
    ]),
  );

/** Issues a letter of the school's own making. */
export async function issueCustomLetter(
  idSekolah: string,
  template: LetterTemplateRef,
  values: Record<string, string>,
): Promise<boolean> {
  const { name } = template;
  const tanggal = firstOf(values, ['tanggal', 'tgl']);
  const document = await fillWordTemplate(template, asWritten(values));
  if (!document) return false;
  const enter = (nomor: string, nomor_sama: boolean) =>
    logOutgoingLetter(idSekolah, {
      nomor,
      nomor_sama,
      perihal: name,
      tujuan: firstOf(values, ['nama', 'tujuan', 'kepada']) ?? 'Instansi Terkait',
      tanggal: tanggal ?? undefined,
    });
  const typed = firstOf(values, ['nomor_surat', 'nomor', 'no']);
  if (typed !== null) {
    if (!(await enterWithNumber(idSekolah, typed, nomor_sama => enter(typed, nomor_sama)))) return false;
  } else {
    // The number stands in the register alone: the next free one will do.
    const year = letterYear(tanggal);
    let before = await countOutgoing(idSekolah, year);
    while (!(await enter(nextLetterNumber(FREE_CODE, before, year), false))) before++;
  }
  await hybridDownloadBlob(document, letterFile('Surat_Custom', name, 'docx'), ISSUED);
  succeeded(`Surat ${name} berhasil dicetak!`);
  return true;
}
