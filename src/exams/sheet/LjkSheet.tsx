/*
 * Draws one printable answer sheet, either named for a student or as a spare to be filled in by
 * hand. sheetPlane gives its place on the paper in millimetres, and the parts inside are set as
 * fractions of that plane, the same measures that the bubble drawing is built from. Header, code
 * and footer are ordinary elements, while squares and bubbles arrive as one ready image, made
 * elsewhere for the same question count and page size. That image reaches EDGE beyond the plane on
 * each side, because the corner squares are centred on the plane's corners.
 */
import type { CSSProperties, ReactNode } from 'react';
import { MM } from '@/core/documents/paper';
import { QrCode } from '@/ui/QrCode';
import type { SheetStudent } from '../engine/attribution';
import { defaultColumnsFor } from '../engine/layout';
import { writeSheetQr } from '../engine/payload';
import { SHEET_PARTS, sheetForm } from '../engine/sheetForm';
import type { AnswerSheetExam } from '../ljk/exam';
import { EDGE } from './answerDrawing';
import { sheetPlane } from './sheetPlane';

interface LjkSheetProps {
  exam: AnswerSheetExam;
  /** Null: a spare sheet, for whoever comes without one. */
  student: SheetStudent | null;
  /**
   * Must match the value the drawing was made with, or the bubbles are stretched to a plane of
   * other proportions.
   */
  halfPage: boolean;
  /**
   * Moves the whole sheet down by half a page and changes nothing else on it.
   */
  isSecond: boolean;
  /** The bubbles and squares, which all sheets share. */
  drawing: string;
  schoolName: string;
  brandName: string;
}

/**
 * Edges as fractions of the plane, from 0 to 1, all measured from its left and top.
 */
interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

const share = (value: number) => `${value * 100}%`;
/**
 * CSS measures right and bottom from the opposite edges, hence 1 minus the value. A box from left
 * 0.25 to right 0.75 gets left 25% and right 25%, and so fills the middle half.
 */
const placed = ({ left, right, top, bottom }: Box): CSSProperties => ({
  position: 'absolute',
  left: share(left),
  right: share(1 - right),
  top: share(top),
  bottom: share(1 - bottom),
});
const FRAME = 'border border-[#cbd5e1] bg-[#f8fafc] rounded-[8px]';

/** One answer sheet on its paper. Black on white whatever the screen looks like, and placed to the tenth of a millimetre. */
export function LjkSheet({
  exam,
  student,
  halfPage,
  isSecond,
  drawing,
  schoolName,
  brandName,
}: LjkSheetProps) {
  const form = sheetForm(exam.jumlah_soal, halfPage);
  const plane = sheetPlane(exam.jumlah_soal, halfPage, isSecond);
  const columns = defaultColumnsFor(exam.jumlah_soal);
  // Only for the text in the footer. Rounded up, since the last column may be shorter: 50
  // questions in 3 columns would give 17 rows.
  const rows = Math.ceil(exam.jumlah_soal / columns);
  // The base size in pixels, from which the em sizes in the header follow.
  const small = halfPage ? 7 : 10.5;
  // The order matters: the frames have a background of their own, and the drawing comes after them
  // so that the digit bubbles of a spare sheet lie on top of the panel instead of under it.
  return (
    <section
      className="absolute font-sans text-[#0f172a] leading-[1.3]"
      style={{
        left: `${plane.left}mm`,
        top: `${plane.top}mm`,
        width: `${plane.width}mm`,
        height: `${plane.height}mm`,
        fontSize: small,
      }}
    >
      {!student && (
        <div
          className={`${FRAME} text-center font-black`}
          style={{ ...placed(SHEET_PARTS.nisPanel), fontSize: halfPage ? 5.5 : 7.5 }}
        >
          <span
            className="absolute inset-x-0"
            style={{ top: (SHEET_PARTS.nisTitleTop - SHEET_PARTS.nisPanel.top) * plane.height * MM }}
          >
            NO. ABSEN / NIS
          </span>
        </div>
      )}
      <header
        className={`${FRAME} flex items-center`}
        style={{
          ...placed(student ? SHEET_PARTS.header : SHEET_PARTS.spareHeader),
          gap: halfPage ? 6 : 10,
          padding: halfPage ? '3px 6px' : '8px 10px',
        }}
      >
        <div className="flex min-w-0 flex-1 flex-col" style={{ gap: halfPage ? 2 : 6 }}>
          <p className="truncate font-black uppercase" style={{ fontSize: form.schoolName }}>
            {schoolName}
          </p>
          {student ? <Named exam={exam} student={student} /> : <Unnamed exam={exam} />}
        </div>
        <div className="shrink-0 rounded-[6px] border border-[#cbd5e1] bg-white p-[3px] text-center">
          <div style={{ width: form.qrShown }}>
            {/* The fewest squares, so that a camera sees each of them. */}
            <QrCode
              text={writeSheetQr(exam.id, student ? student.nis : 'BLANK')}
              label="Kode lembar"
              level="L"
              margin={1}
              className="block w-full"
            />
          </div>
          <span className="block font-extrabold" style={{ maxWidth: form.qrShown }}>
            {student ? student.nis : 'CADANGAN'}
          </span>
        </div>
      </header>
      <img
        src={drawing}
        alt=""
        className="absolute max-w-none"
        style={{
          left: `${-EDGE}mm`,
          top: `${-EDGE}mm`,
          width: `${plane.width + 2 * EDGE}mm`,
          height: `${plane.height + 2 * EDGE}mm`,
        }}
      />
      <footer
        className="absolute flex items-center justify-between gap-3 border-[#e2e8f0] border-t text-[#475569]"
        style={{
          left: share(SHEET_PARTS.footer.left),
          right: share(1 - SHEET_PARTS.footer.right),
          bottom: share(1 - SHEET_PARTS.footer.bottom),
          fontSize: form.footer,
        }}
      >
        <span className="truncate">
          {schoolName} • {exam.jumlah_soal} Soal ({columns}×{rows}) • {exam.opsi_jawaban} Opsi ({exam.mapel})
        </span>
        <span className="shrink-0">
          <span className="mr-1 inline-block size-[4px] rounded-full bg-[#f59e0b] align-middle" />
          LJK Otomatis by <b>{brandName}</b> Smart OMR
        </span>
      </footer>
    </section>
  );
}

const Mark = ({ children, className }: { children: ReactNode; className: string }) => (
  <span className={`mr-1 whitespace-nowrap rounded-[3px] px-1 py-px font-extrabold ${className}`}>
    {children}
  </span>
);
const RULE = 'border-[#94a3b8] border-t border-dashed pt-[3px]';

/**
 * Every line is cut off rather than wrapped, because the header's box has a fixed height and a
 * long title would push the other lines out of it. The student's own class goes before that of the
 * exam, which fills in only when the student has none.
 */
function Named({ exam, student }: { exam: AnswerSheetExam; student: SheetStudent }) {
  return (
    <>
      <p className="truncate font-bold uppercase">
        <Mark className="bg-[#0f172a] text-white">LJK OMR</Mark>
        {exam.judul}
      </p>
      <p className="truncate">
        Mapel: <b>{exam.mapel}</b> | Kelas: <b>{student.kelas || exam.kelas}</b> | Evaluasi:{' '}
        <b>{exam.jenis_evaluasi}</b>
      </p>
      <p className={`${RULE} truncate text-[1.2em]`}>
        Nama: <b>{student.nama}</b> • NIS: <b>{student.nis}</b>
      </p>
      <p className="truncate">Hitamkan penuh bulatan (2B/pulpen hitam) • Jaga 4 kotak sudut bersih</p>
    </>
  );
}

/**
 * The rule takes whatever width the label leaves, so two of these side by side share a row.
 */
const Line = ({ label }: { label: string }) => (
  <span className="flex flex-1 items-end gap-1 whitespace-nowrap">
    {label}
    <span className="flex-1 border-[#64748b] border-b" />
  </span>
);

/**
 * The header of a spare sheet. Its code carries BLANK instead of a number, so the student writes
 * and marks the NIS by hand. The writing rows have set heights, as an empty rule would give them
 * none to write in: 2em at 1.2 times the base of 10.5 px is 25.2 px, and 16.8 px on a half page.
 * The class is named as a target only if the exam has one.
 */
function Unnamed({ exam }: { exam: AnswerSheetExam }) {
  return (
    <>
      <p className="truncate font-bold uppercase">
        <Mark className="bg-[#0f172a] text-white">LJK OMR</Mark>
        <Mark className="bg-[#fde68a]">CADANGAN</Mark>
        {exam.judul}
      </p>
      <p className="truncate">
        Mapel: <b>{exam.mapel}</b> • Evaluasi: <b>{exam.jenis_evaluasi}</b>
        {exam.kelas && ` • Target: ${exam.kelas}`}
      </p>
      <p className={`${RULE} flex h-[2em] text-[1.2em]`}>
        <Line label="Nama Lengkap:" />
      </p>
      <p className="flex h-[1.6em] gap-3 text-[1.2em]">
        <Line label="Kelas:" />
        <Line label="NIS / No. Absen:" />
      </p>
      <p>Tulis & hitamkan 4 digit NIS di kiri (2B/pulpen hitam) • Jaga 4 kotak sudut tetap bersih</p>
    </>
  );
}
