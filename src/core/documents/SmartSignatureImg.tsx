/*
 * Shows the picture as it came at first, then swaps in the cleaned one with its own proportions
 * once that has loaded; without a source it draws nothing.
 */
import { useEffect, useState } from 'react';
import {
  loadCleanSignature,
  type SignatureImageResult,
  type SignatureVariant,
  signatureSize,
} from './signatureImage';

interface SmartSignatureImgProps {
  src?: string | null;
  alt: string;
  /** Honoured from 0.7 to 1.5. */
  scale?: number;
  variant?: SignatureVariant;
  className?: string;
}

/** A signature or stamp as ink on the page: without its paper, and of a size that its proportions decide. */
export function SmartSignatureImg({
  src,
  alt,
  scale,
  variant = 'rapor',
  className = '',
}: SmartSignatureImgProps) {
  // Kept with its source, so that after a change of `src` the old result no longer matches and is
  // passed over.
  const [cleaned, setCleaned] = useState<{ src: string; result: SignatureImageResult } | null>(null);

  useEffect(() => {
    if (!src) return;
    let shown = true;
    loadCleanSignature(src).then(result => shown && setCleaned({ src, result }));
    return () => {
      shown = false;
    };
  }, [src]);

  if (!src) return null;
  const result = cleaned?.src === src ? cleaned.result : null;
  // Until a result is there the ratio counts as 2, so the size can still change when it comes.
  const size = signatureSize(result?.aspectRatio ?? 2, scale, variant);
  return (
    <img
      src={result?.dataUrl || src}
      alt={alt}
      {...size}
      draggable={false}
      data-smart-aspect={result?.aspectRatio.toFixed(2)}
      className={`pointer-events-none max-w-full select-none object-contain mix-blend-multiply ${className}`}
      style={size}
    />
  );
}
