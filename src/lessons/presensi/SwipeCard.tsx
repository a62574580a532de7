/*
 * Draws one student as a card that turns a drag into an attendance status. A drag runs from `grab`
 * through `drag` to `release`, which either decides or lets the card spring back; the Terlambat
 * button goes straight to `decide`. Deciding only sets state: the card flies off, and an effect
 * reports the status to the parent a moment later. From then on all input is ignored, so a card
 * reports at most one status.
 */
import { Clock } from 'lucide-react';
import { type PointerEvent, useEffect, useEffectEvent, useState } from 'react';
import type { AttendanceStatus } from '@/core/lib/attendance';
import { isNewTransfer } from '@/core/lib/students';
import { buzz } from '@/core/widgets/buzz';
import { Avatar } from '@/ui/Avatar';
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { REST, swipedStatus } from './swipe';

/**
 * Smaller than `DECIDE_AT`, so the stamp previews the status before it counts: let go after 70 px
 * to the right, the card has shown Hadir but springs back.
 */
const STAMP_AT = 50;
const DECIDE_AT = 100;
/**
 * Shorter than the 400 ms flight, so the parent hears of the decision before the card has finished
 * moving.
 */
const REPORT_MS = 300;

/**
 * Terlambat has neither entry because it comes from the button and not from a swipe. Its card
 * fades where it lies.
 */
const LOOKS: Record<AttendanceStatus, { flight?: string; stamp?: string }> = {
  Hadir: {
    flight: 'translate(150vw, 10vh) rotate(15deg)',
    stamp: 'top-8 left-6 -rotate-15 border-good text-good',
  },
  Alpha: {
    flight: 'translate(-150vw, 10vh) rotate(-15deg)',
    stamp: 'top-8 right-6 rotate-15 border-trouble text-trouble',
  },
  Izin: {
    flight: 'translate(0, -150vh) rotate(5deg)',
    stamp: 'inset-x-0 bottom-24 mx-auto border-info text-info',
  },
  Sakit: {
    flight: 'translate(0, 150vh) rotate(-5deg)',
    stamp: 'inset-x-0 top-8 mx-auto border-care text-care',
  },
  Terlambat: {},
};

interface SwipeCardProps {
  student: { nama: string; nis: string; tgl_masuk?: string | null; sekolah_asal?: string | null };
  /** Called once. A card that has decided stays so: give the next student a new one. */
  onSwipe: (status: AttendanceStatus) => void;
}

/** One student of the roll: flung to a side, up or down, the card says how the student attends. */
export function SwipeCard({ student, onSwipe }: SwipeCardProps) {
  // Where the pointer went down, or null when the card is not held. It also turns the transition
  // off during a drag, so that the card follows the finger without lag.
  const [start, setStart] = useState<typeof REST | null>(null);
  const [offset, setOffset] = useState(REST);
  const [decision, setDecision] = useState<AttendanceStatus | null>(null);
  // Calls the newest `onSwipe` without being a dependency of the effect, so a parent that draws
  // again does not restart the timer.
  const report = useEffectEvent(onSwipe);

  useEffect(() => {
    if (!decision) return;
    const timer = setTimeout(() => report(decision), REPORT_MS);
    // A card taken away before the time is up reports nothing.
    return () => clearTimeout(timer);
  }, [decision]);

  function decide(status: AttendanceStatus) {
    // Stops a second tap during the flight from replacing the first decision.
    if (decision) return;
    buzz();
    setDecision(status);
  }

  const pointOf = ({ clientX, clientY }: PointerEvent) => ({ x: clientX, y: clientY });
  function grab(event: PointerEvent) {
    // Further fingers and other mouse buttons do not start a drag. A press on the Terlambat button
    // does not get here either, since the button stops it, and so it stays a plain click.
    if (decision || !event.isPrimary || event.button !== 0) return;
    // A quick hand leaves the card before it lets go.
    event.currentTarget.setPointerCapture(event.pointerId);
    setStart(pointOf(event));
  }
  function drag(event: PointerEvent) {
    if (!start || decision) return;
    const { x, y } = pointOf(event);
    // Measured from the grab point: held at (100, 300) and moved to (180, 290), the offset is 80
    // and -10, which tilts the card by 2.4 degrees.
    setOffset({ x: x - start.x, y: y - start.y });
  }
  function release() {
    if (!start || decision) return;
    // Brings the transition back, so that both the flight and the return to rest are animated.
    setStart(null);
    const status = swipedStatus(offset, DECIDE_AT);
    if (status) decide(status);
    else setOffset(REST);
  }

  const flight = decision && LOOKS[decision].flight;
  const stamp = start && swipedStatus(offset, STAMP_AT);
  return (
    <article
      aria-label={student.nama}
      onPointerDown={grab}
      onPointerMove={drag}
      onPointerUp={release}
      onPointerCancel={release}
      style={{
        transform: flight ?? `translate(${offset.x}px, ${offset.y}px) rotate(${offset.x * 0.03}deg)`,
        opacity: decision ? 0 : 1,
        transition: start
          ? 'none'
          : decision
            ? 'transform 400ms cubic-bezier(.25,1,.5,1), opacity 400ms cubic-bezier(.25,1,.5,1)'
            : 'transform 400ms cubic-bezier(.175,.885,.32,1.275)',
      }}
      className={cx(
        '@container-size relative flex size-full touch-none select-none flex-col items-center justify-center rounded-panel border border-line bg-card px-4 py-2 text-center shadow-float',
        start ? 'cursor-grabbing' : 'cursor-grab',
        !decision && 'animate-rise',
      )}
    >
      {/* Notices and large type may leave little room: the picture goes first, the hint never. */}
      <Avatar name={student.nama} size="lg" className="mb-3 [@container(height<15.5rem)]:hidden" />
      <h3 className="px-12 text-balance text-lg uppercase leading-snug [@container(height<15.5rem)]:text-base [@container(height<15.5rem)]:leading-tight">
        {student.nama}
      </h3>
      {isNewTransfer(student) && (
        <Badge tone="info" className="mt-1.5">
          🔄 Mutasi Masuk
        </Badge>
      )}
      <p className="mt-1 text-muted text-sm tabular-nums">NIS: {student.nis}</p>
      <button
        type="button"
        onPointerDown={event => event.stopPropagation()}
        onClick={() => decide('Terlambat')}
        className="mt-4 flex min-h-12 shrink-0 items-center gap-2 [@container(height<15.5rem)]:mt-1.5 [@container(height<15.5rem)]:min-h-10 rounded-full border border-attention-line bg-attention-soft px-5 font-semibold text-attention text-sm uppercase"
      >
        <Clock className="size-4.5" aria-hidden />
        Terlambat
      </button>
      <p className="mt-4 text-muted text-xs leading-relaxed [@container(height<15.5rem)]:mt-1.5 [@container(height<15.5rem)]:leading-snug">
        Swipe Kanan <b className="text-good">Hadir</b> • Kiri <b className="text-trouble">Alpha</b>
        <br />
        Atas <b className="text-info">Izin</b> • Bawah <b className="text-care">Sakit</b>
      </p>
      {stamp && (
        <span
          aria-hidden
          className={cx(
            'pointer-events-none absolute w-fit rounded-control border-4 bg-card/90 px-3 py-1 font-bold text-2xl uppercase',
            LOOKS[stamp].stamp,
          )}
        >
          {stamp}
        </span>
      )}
    </article>
  );
}
