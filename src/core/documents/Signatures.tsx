import { type Signature, signatureBlock } from './masterKopHtml';

/** The signatures of a paper that is drawn as elements. */
export const Signatures = ({ of }: { of: readonly Signature[] }) => (
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the block's maker escapes names and titles
  <div dangerouslySetInnerHTML={{ __html: signatureBlock(of) }} />
);
