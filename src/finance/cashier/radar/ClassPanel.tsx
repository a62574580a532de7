/*
 * Shows the debtors of one class in a panel, with actions for the whole class in the footer and
 * for a single student in each row. It keeps no state: the parent decides which class is open, and
 * paying or closing is handed back to it through callbacks. The messages are started here through
 * the notice functions, each of which is given `readDebts` along with the figures on screen.
 */
import { Bell, MessageCircle, Users, Wallet } from 'lucide-react';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Money } from '@/ui/Money';
import { Panel } from '@/ui/Panel';
import { Person } from '@/ui/Person';
import type { ArrearsClassSummary, ArrearsStudent } from './arrears';
import { notifyClass, notifyStudent, openArrearsWhatsApp, type ReadDebts, remindClass } from './notices';

interface ClassPanelProps {
  /**
   * Null while no class is open.
   */
  summary: ArrearsClassSummary | null;
  idSekolah: string;
  /**
   * The school's name, which only the WhatsApp messages take; the notifications take `idSekolah`
   * instead. It can be empty when the session has no name.
   */
  school: string;
  /**
   * Looks up the debts of the given students again. It may return fewer students than it was asked
   * about, since some can have paid since the list was drawn.
   */
  readDebts: ReadDebts;
  /**
   * Only reports who is to pay; the cashier is opened by the parent, outside this panel.
   */
  onPay: (student: ArrearsStudent) => void;
  onClose: () => void;
}

/** The debtors of a class, and what can be done about each or all of them. */
export function ClassPanel({ summary, idSekolah, school, readDebts, onPay, onClose }: ClassPanelProps) {
  // The panel below is rendered with `open` fixed, so returning nothing here is what closes it.
  if (!summary) return null;
  const { kelas, siswa, count, totalSiswa, total } = summary;
  // Amounts and rows come from the same summary, so they follow the filter it was built with. The
  // old-debt badge depends on `thnHistorisCount`: at 2 its tooltip speaks of two earlier school
  // years, at 0 there is no badge.
  return (
    <Panel
      open
      onClose={onClose}
      size="lg"
      flush
      title={`Detail ${kelas}`}
      note={`${count} dari ${totalSiswa} siswa memiliki tunggakan`}
      footer={
        <>
          <p className="mr-auto self-center text-muted text-sm max-sm:w-full max-sm:flex-none!">
            Total Tunggakan Kelas <Money value={total} className="ml-1 font-semibold text-base text-ink" />
          </p>
          <Button icon={Users} onClick={() => void notifyClass(idSekolah, summary, readDebts)}>
            Notif
          </Button>
          <Button icon={Users} onClick={() => void remindClass(summary, school, readDebts)}>
            WA Massal
          </Button>
          <Button variant="ghost" onClick={onClose}>
            Tutup
          </Button>
        </>
      }
    >
      <ul className="divide-y divide-line border-line border-t">
        {siswa.map(student => (
          <li
            key={student.nis}
            className="flex items-center gap-x-4 gap-y-2 px-4 py-2.5 max-sm:flex-wrap sm:px-6"
          >
            <Person
              name={student.nama}
              note={`NIS ${student.nis}`}
              side={
                <span title="Total Tunggakan">
                  <Money value={student.tunggakan} className="font-semibold" />
                </span>
              }
            >
              {student.thnHistorisCount > 0 && (
                <span title={`Menunggak di ${student.thnHistorisCount} Tahun Ajaran Sebelumnya`}>
                  <Badge tone="attention">+Lama</Badge>
                </span>
              )}
            </Person>
            <span className="flex shrink-0 gap-1.5 max-sm:w-full max-sm:*:flex-1">
              <Button size="sm" icon={Wallet} title="Bayar langsung" onClick={() => onPay(student)}>
                Bayar
              </Button>
              <Button
                size="sm"
                variant="ghost"
                icon={Bell}
                title="Kirim Notifikasi ke Vororu Dira"
                onClick={() => void notifyStudent(idSekolah, student, readDebts)}
              >
                Notif
              </Button>
              <Button
                size="sm"
                variant="ghost"
                icon={MessageCircle}
                onClick={() => void openArrearsWhatsApp(student, school, readDebts)}
              >
                WA
              </Button>
            </span>
          </li>
        ))}
      </ul>
    </Panel>
  );
}
