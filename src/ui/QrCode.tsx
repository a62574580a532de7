import { useMemo } from 'react';
import { type QrLevel, qrPath } from './qrPath';

interface QrCodeProps {
  text: string;
  /** What the code opens or says; read aloud. */
  label: string;
  level?: QrLevel;
  /** White squares around the code; readers want four where no white surface surrounds it. */
  margin?: number;
  className?: string;
}

/** A QR code as vectors: sharp on every screen and printer, black on white whatever the page's colours. */
export function QrCode({ text, label, level, margin = 4, className }: QrCodeProps) {
  const { size, path } = useMemo(() => qrPath(text, level), [text, level]);
  const whole = size + 2 * margin;
  return (
    <svg
      role="img"
      aria-label={label}
      viewBox={`${-margin} ${-margin} ${whole} ${whole}`}
      shapeRendering="crispEdges"
      className={className}
    >
      <rect x={-margin} y={-margin} width={whole} height={whole} fill="#fff" />
      <path d={path} fill="#000" />
    </svg>
  );
}
