/*
 * Offers the student's bills and savings as tiles and puts the picked ones into the cart. Bills
 * are turned into tiles by small functions, and a pick travels back by the tile's key to the bill
 * it was made from. The cart is the single source of what is picked, so all sections share its set
 * and the tiles follow a change made elsewhere. Arrears come first when they are owed and last
 * when they may merely be paid.
 */
import type { ReactNode, Ref } from 'react';
import { AmountField } from '@/ui/AmountField';
import { cx } from '@/ui/cx';
import { Money } from '@/ui/Money';
import { type PickTile, PickTiles } from '@/ui/PickTiles';
import { schoolYearOf } from '../budget/realisation';
import { formatCurrency } from '../shared/keuanganUtils';
import { type Bill, isOwed, type PastYearArrear, restOf, type StudentBills, sumOfRests } from './bills';
import type { Cart } from './useCart';

interface SectionProps {
  title: string;
  note: ReactNode;
  className?: string;
  children: ReactNode;
}

const Section = ({ title, note, className, children }: SectionProps) => (
  <section className={className}>
    <h3 className="mb-2 flex flex-wrap items-baseline gap-x-2 text-sm">
      {title} <span className="font-normal text-muted text-xs">{note}</span>
    </h3>
    {children}
  </section>
);

const Line = ({ children, strong }: { children: ReactNode; strong?: boolean }) => (
  <span className={cx('block text-xs leading-snug', strong ? 'font-semibold' : 'text-muted')}>
    {children}
  </span>
);

/**
 * The order of the cases matters. A month with no rest is paid even if it was not owed, and a
 * month before the charged time reads as not charged even after a part payment. Otherwise a month
 * of 200000 with 50000 paid shows its rest and fills a part of 0.25. Any month not owed is also
 * marked as later, whichever text it has.
 */
function monthTile(month: Bill): PickTile {
  const rest = restOf(month);
  return {
    key: month.id,
    label: month.label,
    value: (
      <>
        <Money value={month.amount} className="block leading-snug" />
        <Line>
          {rest === 0
            ? 'Lunas'
            : month.notOwed === 'before'
              ? 'Tidak ditagih'
              : month.paid > 0
                ? `Sisa: ${formatCurrency(rest)}`
                : 'Belum Bayar'}
        </Line>
      </>
    ),
    done: rest === 0,
    later: Boolean(month.notOwed),
    part: month.paid / month.amount,
  };
}

/**
 * The full price is left out once the bill is picked or has no rest; what is paid stays visible in
 * every state, and the rest as long as there is one.
 */
function otherTile(bill: Bill, isPicked: boolean): PickTile {
  const rest = restOf(bill);
  return {
    key: bill.id,
    label: bill.label,
    value: (
      <>
        {rest > 0 && !isPicked && <Money value={bill.amount} className="block leading-snug" />}
        <Line>Terbayar: {formatCurrency(bill.paid)}</Line>
        {rest > 0 && <Line>Sisa: {formatCurrency(rest)}</Line>}
      </>
    ),
    done: rest === 0,
    part: bill.paid / bill.amount,
  };
}

interface CataloguePaneProps {
  bills: StudentBills;
  balance: number;
  cart: Cart;
  onGoOn: () => void;
  /** A withdrawal from empty savings. */
  onNothingSaved: () => void;
  ref: Ref<HTMLDivElement>;
}

/**
 * Chooses one of three notes by looking at the first month, so the months must arrive in calendar
 * order. If a charged student's first month is still to come, the note names the school year.
 */
function monthsNote({ months, isCharged }: StudentBills): string {
  if (isCharged && months[0]?.notOwed === 'later')
    return `Tagihan tahun ajaran ${schoolYearOf(months[0].year)}`;
  // Finds where charging begins: with July to September marked 'before' and October not, the note
  // speaks of the time before October. If all months are 'before', find gives undefined and the
  // general note is used.
  const first = months[0]?.notOwed === 'before' && months.find(({ notOwed }) => notOwed !== 'before');
  return first
    ? `Sebelum ${first.label} tidak ditagih, tetapi boleh dibayar`
    : 'Pilih bulan yang ingin dilunasi';
}

/**
 * The rest is printed strongly only for an arrear that is really owed. The same tile serves both
 * groups of past years.
 */
const arrearTile = (item: PastYearArrear): PickTile => ({
  key: item.id,
  label: item.label,
  value: (
    <>
      <Line>
        TA {item.thn} · {formatCurrency(item.amount)}
      </Line>
      <Line strong={!item.notOwed}>Sisa: {formatCurrency(restOf(item))}</Line>
    </>
  ),
  later: Boolean(item.notOwed),
});

/** All that a student can pay: the right side of the till. */
export function CataloguePane({ bills, balance, cart, onGoOn, onNothingSaved, ref }: CataloguePaneProps) {
  const { months, others } = bills;
  // Splits the past years into those owed, whose rests are summed in the title, and those that may
  // be paid freely. An arrear that meets neither test is not shown.
  const arrears = bills.arrears.filter(isOwed);
  const before = bills.arrears.filter(({ notOwed }) => notOwed);
  const { picked } = cart;
  // Binds a handler to one group of bills, since tiles report only their key. The key is the
  // bill's id in each tile function, and an id not found in the group is ignored.
  const pickFrom = (group: readonly Bill[]) => (id: string, isIn: boolean) => {
    const bill = group.find(item => item.id === id);
    if (bill) cart.pickBill(bill, isIn);
  };
  // A withdrawal with nothing saved is reported and leaves the cart as it was. Taking a withdrawal
  // back out passes even at a balance of 0, because the test applies only when it is being picked.
  // The cast holds as long as the savings tiles below have just the keys SETOR and TARIK.
  const pickSavings = (way: string, isIn: boolean) => {
    if (way === 'TARIK' && isIn && balance <= 0) onNothingSaved();
    else cart.pickSavings(way as 'SETOR' | 'TARIK', isIn, balance);
  };
  const shared = { picked, onGoOn };

  // On a phone the months run down in columns of six; from the small breakpoint on they run across
  // in rows of six. Each savings line in the cart gets an amount field here that takes the focus
  // as it appears. It writes to the same line as the row in the cart, so both fields show the same
  // amount.
  return (
    <div ref={ref} className="space-y-4 px-4 pb-4 sm:px-6">
      {arrears.length > 0 && (
        <Section
          title="Tunggakan Tahun Sebelumnya"
          note={`Wajib dilunasi. Total: ${formatCurrency(sumOfRests(arrears))}`}
          className="-mx-2 rounded-card bg-attention-soft p-2"
        >
          <PickTiles
            {...shared}
            label="Tunggakan Tahun Sebelumnya"
            tiles={arrears.map(arrearTile)}
            onPick={pickFrom(arrears)}
            className="grid-cols-1 sm:grid-cols-4"
          />
        </Section>
      )}
      {months.length > 0 && (
        <Section title="SPP Bulanan" note={monthsNote(bills)}>
          <PickTiles
            {...shared}
            label="SPP Bulanan"
            tiles={months.map(monthTile)}
            onPick={pickFrom(months)}
            className="grid-flow-col grid-cols-2 grid-rows-6 sm:grid-flow-row sm:grid-cols-6 sm:grid-rows-none"
          />
        </Section>
      )}
      <div className="grid gap-4 lg:grid-cols-[1fr_2fr]">
        <Section title="Simpanan / Tabungan" note="Pemasukan tunai ke saldo siswa">
          <PickTiles
            {...shared}
            label="Simpanan / Tabungan"
            tiles={[
              { key: 'SETOR', label: 'Setor', value: <Line>Tambah setoran tunai</Line> },
              {
                key: 'TARIK',
                label: 'Tarik',
                value: <Line>Tarik tunai (Saldo: {formatCurrency(balance)})</Line>,
              },
            ]}
            onPick={pickSavings}
            className="grid-cols-2"
          />
          {cart.lines.map(
            line =>
              line.savings && (
                <AmountField
                  key={line.id}
                  label={line.savings === 'SETOR' ? 'Nominal setoran' : 'Nominal penarikan'}
                  placeholder="Ketik nominal..."
                  autoFocus
                  value={line.nominal || null}
                  onChange={nominal => cart.setNominal(line.id, nominal)}
                  onKeyDown={event => {
                    // Moves on from the amount, but not for the repeats of a held key, which could
                    // reach the next step too.
                    if (event.key === 'Enter' && !event.repeat) onGoOn();
                  }}
                  className="mt-2"
                />
              ),
          )}
        </Section>
        {others.length > 0 && (
          <Section title="Tagihan Wajib Lainnya" note="Seragam, LKS, DSP, dll">
            <PickTiles
              {...shared}
              label="Tagihan Wajib Lainnya"
              tiles={others.map(bill => otherTile(bill, picked.has(bill.id)))}
              onPick={pickFrom(others)}
              className="grid-cols-1 sm:grid-cols-3"
            />
          </Section>
        )}
      </div>
      {before.length > 0 && (
        <Section title="SPP Tahun Sebelumnya" note="Tidak ditagih, tetapi boleh dibayar">
          <PickTiles
            {...shared}
            label="SPP Tahun Sebelumnya"
            tiles={before.map(arrearTile)}
            onPick={pickFrom(before)}
            className="grid-cols-2 sm:grid-cols-4"
          />
        </Section>
      )}
    </div>
  );
}
