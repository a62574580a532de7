/*
 * Lays out a student's yearly bill card as hidden markup and prints it on request. BillCardPaper
 * must be mounted with the student's data before printBillCard is called, because the two share
 * nothing but an element id. The card shows the months in two halves side by side, then a table of
 * other bills when there are any, then the signatures. Amounts and rests come from the bills
 * passed in; nothing is fetched here.
 */
import type { RestsOn } from '@/core/backend/readAnew';
import { Letterhead } from '@/core/documents/Letterhead';
import { Sheet } from '@/core/documents/PaperView';
import { A4 } from '@/core/documents/paper';
import { usePrintArea } from '@/core/documents/printArea';
import { Signatures } from '@/core/documents/Signatures';
import { BILL_MONTHS, type BillMonth } from '../bills/billMonths';
import { schoolYearOf } from '../budget/realisation';
import type { FinanceLetterhead } from '../documents/financeLetterhead';
import { schoolKop } from '../documents/schoolKop';
import { restOf, type StudentBills } from './bills';
import { longDay, shortDay } from './moments';
import type { Customer } from './posting';

/**
 * Ties three places together: the print area, the div around the sheet and the call that prints
 * it. They have to use the same value, or printing looks for an element that is not there.
 */
const ID = 'print-kartu-modal';

/** Prints the card of the student whose cart is open. */
export async function printBillCard({ nama }: Customer, restsOn: RestsOn): Promise<void> {
  // Loaded on demand, so the printing code is fetched at the first print and not together with the
  // till.
  const { hybridPrintElement } = await import('@/core/documents/hybridPrint');
  // A run of white space in the name becomes a single underscore: "A  B C" gives Kartu_SPP_A_B_C.
  await hybridPrintElement(ID, `Kartu_SPP_${nama.replace(/\s+/g, '_')}`, false, restsOn);
}

interface BillCardPaperProps {
  letterhead: FinanceLetterhead;
  namaPetugas: string;
  siswa: Customer;
  bills: StudentBills;
  /**
   * Keyed by the same month keys as BILL_MONTHS. A month without an entry is printed without a
   * date.
   */
  paidDates: Partial<Record<string, string>>;
}

/**
 * Groups thousands the Indonesian way without a currency sign, so 150000 is printed as 150.000.
 */
const grouped = new Intl.NumberFormat('id-ID');
const cell = 'border border-black px-[2mm] py-[1.2mm]';

/** The year's bill card on paper; the screen never shows it. */
export function BillCardPaper({
  letterhead,
  namaPetugas,
  siswa,
  bills: { year, rate, months, others },
  paidDates,
}: BillCardPaperProps) {
  usePrintArea(ID, A4);
  // Gives the two cells of one month. The bill is found by key and not by position, so a month for
  // which the student has no bill still fills its place with a dash. A partly paid month also gets
  // the dash, as only a rest of exactly 0 counts as paid; the date is added only to paid months.
  const monthCells = ({ key, name }: BillMonth) => {
    const month = months.find(bill => bill.key === key);
    const isPaid = month && restOf(month) === 0;
    const date = paidDates[key];
    return (
      <>
        <td className={cell}>{name}</td>
        <td className={`${cell} text-center`}>
          {isPaid ? <b>LUNAS</b> : '-'}
          {isPaid && date && <span className="block text-[8pt]">{shortDay(date)}</span>}
        </td>
      </>
    );
  };
  // Row i pairs month i with month i + half: with twelve months, row 0 holds months 0 and 6. The
  // list must have an even length, because a fractional half would index nothing and monthCells
  // would fail on undefined.
  const half = BILL_MONTHS.length / 2;
  // The hiding class sits on the outer div, not on the one that carries the id, so the element
  // picked for printing is not itself marked hidden. In the second table a bill with no rest shows
  // LUNAS in place of the number 0.
  return (
    <div className="hidden">
      <div id={ID}>
        <Sheet>
          <Letterhead of={schoolKop(letterhead)} title="Kartu Tagihan & Pembayaran SPP" />
          <div className="mb-[4mm] grid grid-cols-2 gap-[6mm]">
            <PaperFacts
              facts={[
                ['Nama Siswa', siswa.nama],
                ['NIS', siswa.nis],
                ['Kelas', siswa.kelas || '-'],
              ]}
            />
            <PaperFacts
              facts={[
                ['Tahun Ajaran', schoolYearOf(year)],
                ['Dicetak pada', longDay(new Date())],
              ]}
            />
          </div>
          <h2 className="mb-[2mm] text-[11pt]">1. Pembayaran SPP (Rp {grouped.format(rate)} / bulan)</h2>
          <table className="w-full table-fixed border-collapse">
            <thead>
              <tr>
                {['Ganjil', 'Status', 'Genap', 'Status'].map((title, index) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: the columns never change
                  <th key={index} className={cell}>
                    {title}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {BILL_MONTHS.slice(0, half).map((month, index) => (
                <tr key={month.key}>
                  {monthCells(month)}
                  {monthCells(BILL_MONTHS[index + half]!)}
                </tr>
              ))}
            </tbody>
          </table>
          {others.length > 0 && (
            <>
              <h2 className="mt-[5mm] mb-[2mm] text-[11pt]">2. Tagihan Wajib Lainnya</h2>
              <table className="w-full border-collapse">
                <thead>
                  <tr>
                    {['Nama Tagihan', 'Wajib Dibayar', 'Telah Dibayar', 'Sisa Tagihan'].map(title => (
                      <th key={title} className={cell}>
                        {title}
                      </th>
                    ))}
                  </tr>
                </thead>
                <tbody>
                  {others.map(bill => (
                    <tr key={bill.key}>
                      <td className={cell}>{bill.label}</td>
                      <td className={`${cell} text-right`}>{grouped.format(bill.amount)}</td>
                      <td className={`${cell} text-right`}>{grouped.format(bill.paid)}</td>
                      <td className={`${cell} text-right`}>
                        {restOf(bill) === 0 ? <b>LUNAS</b> : grouped.format(restOf(bill))}
                      </td>
                    </tr>
                  ))}
                </tbody>
              </table>
            </>
          )}
          <Signatures
            of={[{ title: 'Orang Tua / Wali Siswa' }, { title: 'Petugas Administrasi', name: namaPetugas }]}
          />
        </Sheet>
      </div>
    </div>
  );
}

/**
 * The wrapper divs use display: contents, which lets each dt and dd take a cell of the grid
 * directly. Labels serve as React keys, so they must differ within one list.
 */
const PaperFacts = ({ facts }: { facts: [string, string][] }) => (
  <dl className="grid grid-cols-[28mm_1fr] gap-y-[1mm] self-start">
    {facts.map(([label, value]) => (
      <div key={label} className="contents">
        <dt>{label}</dt>
        <dd className="font-semibold">: {value}</dd>
      </div>
    ))}
  </dl>
);
