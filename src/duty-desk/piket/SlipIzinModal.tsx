/*
 * Shows one permit as a slip with a QR code and offers it as a WhatsApp text or as a print on a
 * receipt roll. It starts from the permit in the list and looks up its current status again.
 * Heading and link are worked out once and go into both the message and the paper. `PaperSlip` is
 * the paper version: it sits in a hidden block of the dialog, which printing picks up by its id.
 */
import { useQuery } from '@tanstack/react-query';
import { MessageCircle, Printer } from 'lucide-react';
import { useChosen } from '@/core/backend/useChosen';
import { useBranding } from '@/core/branding/BrandingProvider';
import { hybridPrintElement } from '@/core/documents/hybridPrint';
import { masterKop } from '@/core/documents/masterKop';
import { type Paper, sheetMark } from '@/core/documents/paper';
import { usePrintArea } from '@/core/documents/printArea';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { readSession } from '@/core/session/sessionRecord';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { Panel } from '@/ui/Panel';
import { QrCode } from '@/ui/QrCode';
import { passesGate, permitGroup, returnTime } from '../shared/permits';
import type { PermitRow } from './mutations';
import { buildPermitSlipText, permitGateUrl, timeLabel, wib } from './permitSlip';
import { findPermit } from './queries';

/**
 * This id ties three things together: the hidden block, `usePrintArea` and the print call. They
 * must name the same element, or the slip isn't found for printing.
 */
const AREA = 'slip-izin';
/** The roll of a pocket receipt printer, which prints 48 mm of its 58. */
const ROLL: Paper = { width: 58, margin: [0, 5, 3] };

function slipTone(status: string): Tone {
  // The group 'done' is good and 'home' is trouble; the remaining groups, 'waiting' among them,
  // ask for attention.
  const group = permitGroup(status);
  if (group === 'done') return 'good';
  return group === 'home' ? 'trouble' : 'attention';
}

/** The permit as the student carries it to the gate. */
export function SlipIzinModal({ izin: listed, onClose }: { izin: PermitRow; onClose: () => void }) {
  // Both ways out, message and print, are handed `restsOn` from this lookup along with the slip; a
  // further way out would have to pass it too.
  const { row, restsOn } = useChosen(['izin_siswa', listed.id], listed, async ({ id_sekolah, id }) => {
    // Only status, reason and class are taken from a row that is found; name, NIS, times and
    // officer aren't part of what is returned then.
    const now = await findPermit(id_sekolah, id);
    // One that waits for a connection is known here alone.
    return now ? { status: now.status, alasan: now.alasan, kelas: now.kelas } : listed;
  });
  const izin = row ?? listed;
  const { appName } = useBranding();
  const letterhead = useQuery(masterKop(izin.id_sekolah));
  // `||` and not `??`, so an empty name is passed over too. While the letterhead loads, the school
  // name of the session stands in, and after that the app's name.
  const heading = letterhead.data?.namaSekolah || readSession()?.nama_sekolah || appName;
  // The same link is in the code on screen, in the code on paper and in the message. It is made
  // from the permit's id and not from its status, so a slip printed earlier keeps a matching link
  // when the status changes.
  const link = permitGateUrl(izin.id);
  usePrintArea(AREA, ROLL);
  return (
    <Panel
      open
      onClose={onClose}
      closesByButton
      size="sm"
      title="Slip QR Izin Siswa"
      note="Validasi Resmi Pos Satpam / Gerbang"
      footer={
        <>
          <Button
            icon={MessageCircle}
            onClick={() => void sendWhatsApp(buildPermitSlipText(izin, heading, link), null, restsOn)}
          >
            Kirim WA
          </Button>
          <Button
            variant="primary"
            icon={Printer}
            onClick={() => void hybridPrintElement(AREA, `Slip Izin - ${izin.nama_siswa}`, false, restsOn)}
          >
            Cetak Slip
          </Button>
        </>
      }
    >
      <p className="flex items-center justify-between gap-3 text-sm">
        Status Izin: <Badge tone={slipTone(izin.status)}>{izin.status}</Badge>
      </p>
      <div className="mx-auto mt-3 w-full max-w-72 overflow-hidden rounded-card border border-line bg-white">
        <QrCode text={link} label="Kode izin untuk pos satpam" className="block w-full" />
      </div>
      <p className="mt-3 text-balance text-center text-sm">
        <b className="font-semibold">Bisa di-scan dengan Kamera HP biasa / Google Lens</b>
        <span className="block text-muted">
          Satpam tidak perlu login aplikasi. Cukup arahkan kamera bawaan HP ke QR di atas.
        </span>
      </p>
      <Facts
        className="mt-3"
        facts={[
          ['Nama Siswa:', izin.nama_siswa],
          ['Kelas / NIS:', `${izin.kelas} (${izin.nis || '-'})`],
          ['Keperluan:', izin.alasan],
          [`${timeLabel(izin)}:`, wib(izin.waktu_keluar)],
          !!returnTime(izin) && ['Waktu Kembali:', wib(returnTime(izin))],
          ['Pencatat / Piket:', izin.petugas_piket],
        ]}
      />
      <div className="hidden">
        <div id={AREA}>
          <PaperSlip izin={izin} heading={heading} link={link} />
        </div>
      </div>
    </Panel>
  );
}

/**
 * `passesGate` picks title and closing line together: a permit that passes the gate asks to be
 * shown to the guard, another one to the teacher in class.
 */
function PaperSlip({ izin, heading, link }: { izin: PermitRow; heading: string; link: string }) {
  // Label, value and whether the value is bold. Labels serve as row keys, so they must differ, the
  // one from `timeLabel` included. A missing NIS or officer prints as '-', which keeps the row
  // filled.
  const rows: [label: string, value: string | null, isBold?: boolean][] = [
    ['Nama', izin.nama_siswa, true],
    ['Kelas/NIS', `${izin.kelas} (${izin.nis || '-'})`],
    ['Keperluan', izin.alasan, true],
    [timeLabel(izin), wib(izin.waktu_keluar)],
    ['Status', izin.status, true],
    ['Piket', izin.petugas_piket || '-'],
  ];
  // `margin` is top, side, bottom: [0, 5, 3] becomes a padding of '0mm 5mm 3mm', and 58 − 2 × 5
  // leaves the 48 mm that the printer reaches.
  const [top, side, bottom] = ROLL.margin;
  return (
    <article
      data-sheet={sheetMark(ROLL)}
      className="bg-white text-center text-black"
      style={{
        width: `${ROLL.width}mm`,
        padding: `${top}mm ${side}mm ${bottom}mm`,
        font: "11px/1.35 'Courier New', monospace",
      }}
    >
      <p className="font-bold text-[13px] uppercase">{heading}</p>
      <p className="border-black border-b border-dashed pb-1.5">
        {passesGate(izin) ? 'SLIP IZIN KELUAR SISWA' : 'SLIP IZIN SISWA'}
      </p>
      <QrCode text={link} label="Kode izin" className="mx-auto my-1 block size-[130px]" />
      <p className="font-bold text-[9px]">Scan dengan Kamera HP Satpam / Google Lens</p>
      <table className="mt-1.5 w-full border-black border-b border-dashed text-left align-top">
        <tbody>
          {rows.map(([label, value, isBold]) => (
            <tr key={label} className="align-top">
              <td className="w-[35%]">{label}</td>
              <td className="w-[5%]">:</td>
              <td className={isBold ? 'break-words font-bold' : 'break-words'}>{value}</td>
            </tr>
          ))}
        </tbody>
      </table>
      <div className="mt-2 flex justify-between text-[9px]">
        {['Petugas Piket', 'Pos Satpam'].map(signer => (
          <p key={signer}>
            {signer}
            <span className="mt-[12mm] block whitespace-nowrap text-[7px]">( {'.'.repeat(17)} )</span>
          </p>
        ))}
      </div>
      <p className="mt-2 text-[9px]">
        {passesGate(izin)
          ? 'Harap tunjukkan slip ini ke Satpam saat keluar dan kembali.'
          : 'Harap tunjukkan slip ini kepada guru di kelas.'}
      </p>
      <p className="mt-1 border-black border-t border-dotted pt-1 text-[8px]">
        ● Dicetak melalui Sistem TaviNelo
      </p>
    </article>
  );
}
