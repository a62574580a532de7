/*
 * Lays out a payslip in a hidden element and sends its HTML to the print helper once it has been
 * rendered. Drawing and printing are tied to the slip object: the effect runs on mount and for
 * each new object. The sheet has a letterhead, the employee's details, income and deductions side
 * by side, the net pay and the signatures.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import type { RestsOn } from '@/core/backend/readAnew';
import { Letterhead } from '@/core/documents/Letterhead';
import { Sheet } from '@/core/documents/PaperView';
import { Signatures } from '@/core/documents/Signatures';
import { titleOfHead } from '@/core/lib/letterhead';
import type { FinanceLetterhead } from '../documents/financeLetterhead';
import { schoolKop } from '../documents/schoolKop';
import { extraDeductions, extraIncome, type Payslip, rupiah } from './payslip';

interface SlipGajiPrintProps {
  letterhead: FinanceLetterhead;
  /** Printed as soon as it is drawn; a new object prints again. */
  slip: Payslip;
  /**
   * Not read here, only handed on to the print helper.
   */
  restsOn: RestsOn;
}

/**
 * The amount may be undefined because parts of a slip's detail can be absent. The name also serves
 * as the React key, so names within one column should differ.
 */
type Line = [name: string, amount: number | undefined];

/** The payslip on paper; the screen never shows it. */
export function SlipGajiPrint({ letterhead, slip, restsOn }: SlipGajiPrintProps) {
  // Points at the hidden wrapper. Only its inner HTML is printed, so the class that hides it on
  // screen does not reach the paper.
  const paper = useRef<HTMLDivElement>(null);
  const { detail, periode } = slip;
  const { kehadiran, pendapatan, potongan } = detail;

  // An effect event sees the latest restsOn without making it a dependency; as a dependency, a new
  // restsOn would print the same slip again.
  const print = useEffectEvent(async (title: string) => {
    // Read before the first await, so a render that happens while the print module loads cannot
    // change what is printed. The element exists by then, since effects run after the DOM is
    // updated.
    const html = paper.current!.innerHTML;
    // Loaded on demand, so the print code is fetched only when something is printed.
    const { hybridPrintHtml } = await import('@/core/documents/hybridPrint');
    await hybridPrintHtml(html, title, false, true, { restsOn });
  });
  // Compared by identity: an equal slip in a new object prints again, while a new letterhead alone
  // does not. The void keeps the promise from being returned to React as a cleanup function. Each
  // run of spaces in the name becomes one underscore, so "Guru  Baru" gives Slip_Gaji_Guru_Baru.
  useEffect(() => void print(`Slip_Gaji_${slip.detail.nama_guru.replace(/\s+/g, '_')}`), [slip]);

  // These are filtered below: a deduction that is absent or 0 gets no line. The two fixed income
  // lines are printed whatever their amount.
  const fixed: Line[] = [
    ['Potongan Wajib', potongan?.potongan_wajib],
    ['BPJS Kes/TK', potongan?.potongan_bpjs],
    ['Angsuran Kasbon', potongan?.kasbon],
  ];
  return (
    <div ref={paper} className="hidden">
      <Sheet>
        <Letterhead
          of={{ ...schoolKop(letterhead), mode: 'builder' }}
          title="SLIP GAJI PEGAWAI"
          subtitle={`Periode: ${periode}`}
        />
        <dl className="mb-[5mm] grid grid-cols-2 gap-x-[8mm] gap-y-[1mm] border border-black p-[3mm]">
          {[
            ['Nama Lengkap', detail.nama_guru],
            ['NIP/NIK', detail.nip_nik || '-'],
            ['Jabatan', detail.jabatan || '-'],
            ['Kehadiran (JTM)', `${kehadiran?.jtm_efektif ?? 0} Jam`],
          ].map(([label, value]) => (
            <div key={label} className="grid grid-cols-[30mm_1fr]">
              <dt>{label}</dt>
              <dd className="font-semibold">: {value}</dd>
            </div>
          ))}
        </dl>
        <div className="grid grid-cols-2 gap-x-[8mm]">
          <Side
            title="Pemasukan"
            lines={[
              ['Gaji Pokok', pendapatan?.gaji_pokok],
              ['Honor Tatap Muka', pendapatan?.honor_jtm],
              ...Object.entries(extraIncome(detail)),
            ]}
            total={['TOTAL PEMASUKAN', pendapatan?.total]}
          />
          <Side
            title="Potongan"
            lines={[
              ...fixed.filter(([, amount]) => (amount ?? 0) > 0),
              ...Object.entries(extraDeductions(detail)),
            ]}
            total={['TOTAL POTONGAN', potongan?.total]}
          />
        </div>
        <p className="mt-[6mm] flex justify-between border-2 border-black bg-[#eee] px-[4mm] py-[2.5mm] font-bold text-[14pt]">
          <span>TAKE HOME PAY</span>
          <span>{rupiah(detail.thp_bersih)}</span>
        </p>
        <Signatures
          of={[
            { title: 'Penerima,', name: detail.nama_guru },
            {
              title: `Mengetahui,\n${titleOfHead(letterhead)} / Keuangan`,
              name: letterhead.namaSekolah || 'Pimpinan',
            },
          ]}
        />
      </Sheet>
    </div>
  );
}

/** One column; both totals stand on one line, however many entries are above them. */
const Side = ({ title, lines, total }: { title: string; lines: Line[]; total: Line }) => (
  <section className="flex flex-col">
    <h2 className="mb-[1mm] border-black border-b pb-[1mm] font-bold text-[10pt]">{title}</h2>
    {lines.map(line => (
      <Amount key={line[0]} line={line} />
    ))}
    <div className="mt-auto pt-[2mm]">
      <div className="border-black border-t pt-[1mm] font-bold">
        <Amount line={total} />
      </div>
    </div>
  </section>
);

/**
 * Draws entries and totals alike, so the figures of a column line up; an absent amount is passed
 * to rupiah as undefined.
 */
const Amount = ({ line: [name, amount] }: { line: Line }) => (
  <p className="flex justify-between gap-[3mm] py-[0.6mm]">
    <span>{name}</span>
    <span className="whitespace-nowrap tabular-nums">{rupiah(amount)}</span>
  </p>
);
