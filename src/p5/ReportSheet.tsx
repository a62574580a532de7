/*
 * Lays out the printed report of one student as a list of parts that PagedSheet spreads over
 * pages. The parts are the letterhead with the student's data, one section per project, and a
 * closing part with the last project, the legend and the signatures. `projectSection` decides what
 * a project section contains; the components here turn that into tables with a tick in the column
 * of the reached level. The template runs through all of it: it picks the titles and the signer,
 * and decides whether the PPRA table and its scale appear.
 */
import { Fragment, memo, type ReactNode } from 'react';
import { Letterhead } from '@/core/documents/Letterhead';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { headSignature } from '@/core/documents/masterKopHtml';
import { Signatures } from '@/core/documents/Signatures';
import { formatLongDate } from '@/core/lib/dates';
import { signedAt } from '@/core/lib/letterhead';
import { PagedSheet } from './PagedSheet';
import { getP5Fase, type P5Period, type P5Project } from './rules/capaian';
import { P5_SCALE, PPRA_SCALE } from './rules/reference';
import { type MarkReader, projectSection, type SheetStudent } from './rules/sheetContent';
import { signerOf, TEMPLATES, type Template } from './rules/templates';

/**
 * The part of a scale entry that the tables and the legend need, so that P5_SCALE and PPRA_SCALE
 * can pass through the same components.
 */
interface Scale {
  code: string;
  name: string;
}

/**
 * What does not depend on the student; ReportSheetProps adds the student, the projects and the
 * marks.
 */
export interface SheetContext {
  period: P5Period;
  kop: MasterKopConfig;
  /** Stands in for a letterhead without a name. */
  schoolName: string;
  template: Template;
}

/**
 * ReportSheet is wrapped in `memo`, which compares these props by identity. A caller that builds a
 * new `projects` array or `markOf` function on each render makes the sheet render again each time.
 */
interface ReportSheetProps extends SheetContext {
  student: SheetStudent;
  projects: readonly P5Project[];
  markOf: MarkReader;
}

/** The official sheet of one student: all projects of the class in a semester. */
export const ReportSheet = memo(function ReportSheet({
  student,
  markOf,
  period,
  projects,
  kop,
  schoolName,
  template,
}: ReportSheetProps) {
  const texts = TEMPLATES[template];
  const fase = getP5Fase(student.kelas);
  // Used in the footer, which puts "Kelas " in front itself. "Kelas 7A" and "7A" both become "7A",
  // so the footer reads "Kelas 7A" once; a missing class becomes "-".
  const kelas = (student.kelas ?? '').replace(/^kelas /i, '') || '-';
  // Shared by the middle parts and the closing part, so `at` must be the index in the full
  // `projects` list; index 2 prints as "Projek 3".
  const part = (project: P5Project, at: number) => (
    <ProjectPart
      key={project.id}
      number={at + 1}
      project={project}
      fase={fase}
      template={template}
      nama={student.nama}
      markOf={markOf}
    />
  );
  // A letterhead name of blanks counts as missing: it is trimmed first, and `||` then falls back
  // to `schoolName`.
  const head = (
    <>
      <Letterhead of={{ ...kop, namaSekolah: kop.namaSekolah.trim() || schoolName }} />
      <div className="my-[2mm] text-center font-bold">
        <h2 className="text-[11.5pt] uppercase leading-tight">{texts.title}</h2>
        <p className="text-[9pt]">{texts.regulation}</p>
        <p className="font-normal">
          Tahun Ajaran {period.tahun_ajaran} • Semester {period.semester}
        </p>
      </div>
      <div className="grid grid-cols-[36mm_1fr_14mm_38mm] gap-y-[0.5mm]">
        <span>Nama Peserta Didik</span>
        <span>
          : <b>{student.nama}</b>
        </span>
        <span>Kelas</span>
        <span>: {student.kelas || '-'}</span>
        <span>NIS / NISN</span>
        <span>
          : {student.nis} / {student.nisn || '-'}
        </span>
        <span>Fase</span>
        <span>: Fase {fase}</span>
      </div>
    </>
  );
  // Signatures never stand alone on a sheet: the last project goes with them.
  const last = (
    <>
      {projects.slice(-1).map(project => part(project, projects.length - 1))}
      <Legend template={template} />
      <Signatures
        of={[
          { title: '&nbsp;\nWali Kelas,' },
          {
            ...headSignature(kop),
            title: `${signedAt(kop, formatLongDate(new Date()))}\n${signerOf(template, kop)},`,
          },
        ]}
      />
    </>
  );
  // With three projects the parts are the head, project 1, project 2, and project 3 together with
  // legend and signatures. With one project, the head is followed directly by the closing part.
  // With none, both slices are empty and the closing part holds just legend and signatures. The
  // footer prints a plain 1 for a single page and otherwise page and total, such as "2 / 3".
  return (
    <PagedSheet
      className="[&>*]:mr-[0.3mm] [font-family:'Times_New_Roman',Times,serif]"
      parts={[head, ...projects.slice(0, -1).map(part), last]}
      footer={(page, pages) => (
        <div className="pt-[2mm] text-[8pt] leading-[1.2]">
          <p className="flex justify-between border-black border-t-[0.5pt] pt-[0.7mm] italic">
            <span>
              {[`Kelas ${kelas}`, student.nama.toUpperCase(), student.nis || '-'].join('\u00a0|\u00a0')}
            </span>
            <span>
              {'Halaman\u00a0\u00a0:\u00a0'}
              {pages === 1 ? 1 : `${page} / ${pages}`}
            </span>
          </p>
          <p className="text-right font-sans text-[#64748b] text-[6.5pt]">
            <span className="text-[#2563eb]">●</span> Dicetak melalui Sistem TaviNelo
          </p>
        </div>
      )}
    />
  );
});

const line = 'border-[0.5pt] border-black';
/**
 * Contains `line`, so a cell must not add that border again.
 */
const cell = `${line} px-[1.2mm] py-[0.15mm]`;

/**
 * Gives one cell per level of `scale`, with the tick where the codes match. A code that is not in
 * the scale leaves the whole row of cells blank. The scale must be the one given to the
 * surrounding TickTable, or the ticks land under the wrong heads.
 */
function Ticks({ scale, code }: { scale: readonly Scale[]; code: string }) {
  return scale.map(level => (
    <td key={level.code} className={`${cell} text-center font-bold`}>
      {level.code === code && '✓'}
    </td>
  ));
}

interface TickTableProps {
  title: string;
  scale: readonly Scale[];
  /**
   * Table rows, each filling the number column, the title column and one column per scale level.
   */
  children: ReactNode;
}

/**
 * With `table-fixed` the header row sets the widths: 8mm for the number, 11mm for each level, and
 * the title column takes what is left. Long labels therefore wrap instead of squeezing the tick
 * columns.
 */
const TickTable = ({ title, scale, children }: TickTableProps) => (
  <table className="w-full table-fixed border-collapse text-[8.5pt] leading-[1.15]">
    <thead>
      <tr className="bg-[#f1f5f9]">
        <th className={`${cell} w-[8mm]`}>No</th>
        <th className={`${cell} text-left`}>{title}</th>
        {scale.map(({ code, name }) => (
          <th key={code} title={name} className={`${cell} w-[11mm]`}>
            {code}
          </th>
        ))}
      </tr>
    </thead>
    <tbody>{children}</tbody>
  </table>
);

interface ProjectPartProps {
  number: number;
  project: P5Project;
  fase: string;
  template: Template;
  nama: string;
  markOf: MarkReader;
}

function ProjectPart({ number, project, fase, template, nama, markOf }: ProjectPartProps) {
  const { dimensions, values, note, remarks } = projectSection(project, template, nama, markOf);
  const isMadrasah = template === 'kemenag';
  // `break-inside-avoid` asks the browser not to split a project across pages. A dimension with a
  // code gets its own ticks; without one, its label spans 5 columns, the title plus four levels,
  // and the ticks stand on the element rows. An empty description is replaced by a sentence built
  // from the theme in lower case. The `!` on codes has no effect at run time: a missing code would
  // simply print a row without a tick.
  return (
    <section className="mt-[2mm] break-inside-avoid">
      <h3 className={`${line} bg-[#e2e8f0] px-[1.5mm] py-[0.5mm] font-bold`}>
        Projek {number}: {project.nama_projek}
      </h3>
      <p className="mt-[0.8mm]">
        <b>Tema:</b> {project.tema} • <b>Fase:</b> {fase}
      </p>
      <p className="mb-[0.8mm] text-[8.5pt] leading-[1.2]">
        <b>Deskripsi Projek:</b>{' '}
        {project.deskripsi ||
          `Projek ini membekali peserta didik dengan pemahaman mendalam mengenai ${project.tema.toLowerCase()} melalui aksi nyata, riset kolaboratif, serta pembuatan karya aplikatif.`}
      </p>
      {isMadrasah && (
        <h4 className="mb-[0.5mm] font-bold">I. Capaian Dimensi Profil Pelajar Pancasila (P5)</h4>
      )}
      <TickTable title="Dimensi dan Sasaran Sub-Elemen Projek" scale={P5_SCALE}>
        {dimensions.map(({ key, label, code, elements }, at) => (
          <Fragment key={key}>
            <tr className="bg-[#f1f5f9] font-bold">
              <td className={`${cell} text-center`}>{at + 1}</td>
              <td colSpan={code ? 1 : 5} className={cell}>
                {label}
              </td>
              {code && <Ticks scale={P5_SCALE} code={code} />}
            </tr>
            {elements.map(element => (
              <tr key={element.label}>
                <td className={cell} />
                <td className={`${cell} pl-[3mm]! text-[8pt]`}>— {element.label}</td>
                <Ticks scale={P5_SCALE} code={element.code!} />
              </tr>
            ))}
          </Fragment>
        ))}
      </TickTable>
      {isMadrasah && (
        <>
          <h4 className="mt-[1.5mm] mb-[0.5mm] font-bold">
            II. Capaian Nilai Profil Pelajar Rahmatan Lil 'Alamin (PPRA — Standar KMA 347)
          </h4>
          <TickTable
            title="Nilai Rahmatan Lil 'Alamin (PPRA) & Sub-Nilai yang Dikembangkan"
            scale={PPRA_SCALE}
          >
            {values.map(({ label, description, code }, at) => (
              <tr key={label} className="even:bg-[#f8fafc]">
                <td className={`${cell} text-center`}>{at + 1}</td>
                <td className={cell}>
                  <b>{label}</b>
                  <span className="block text-[7.5pt]">Sub-Nilai: {description}</span>
                </td>
                <Ticks scale={PPRA_SCALE} code={code!} />
              </tr>
            ))}
          </TickTable>
        </>
      )}
      <div className={`${line} mt-[1.2mm] px-[1.5mm] py-[0.5mm] text-[8.5pt] leading-[1.2]`}>
        <h4 className="font-bold">{TEMPLATES[template].note}</h4>
        <p className="italic">{note}</p>
        {remarks.map(({ label, text }) => (
          <p key={label} className="whitespace-pre-line">
            <b>{label}:</b> {text}
          </p>
        ))}
      </div>
    </section>
  );
}

/**
 * The separator goes before each entry but the first, so none trails at the end of the line.
 */
const Pairs = ({ scale }: { scale: readonly Scale[] }) =>
  scale.map(({ code, name }, at) => (
    <Fragment key={code}>
      {at > 0 && ' • '}
      <b>{code}</b> = {name}
    </Fragment>
  ));

/**
 * Tests for 'dinas' while ProjectPart tests for 'kemenag'. A further template would get both
 * scales here but no PPRA table there, so the two conditions have to be changed together.
 */
function Legend({ template }: { template: Template }) {
  return (
    <div className="mt-[1.5mm] text-[8pt] leading-[1.2]">
      <b>Keterangan Skala Penilaian:</b>{' '}
      {template === 'dinas' ? (
        <Pairs scale={P5_SCALE} />
      ) : (
        <>
          <p>
            <b>Skala P5:</b> <Pairs scale={P5_SCALE} />
          </p>
          <p>
            <b>Skala PPRA (KMA 347):</b> <Pairs scale={PPRA_SCALE} />
          </p>
        </>
      )}
    </div>
  );
}
