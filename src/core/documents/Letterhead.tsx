import type { MasterKopConfig } from '../lib/letterhead';
import { generateMasterKopHtml, type KopOptions } from './masterKopHtml';

/** The school's letterhead on a paper that is drawn as elements. */
export const Letterhead = ({ of, ...options }: KopOptions & { of: MasterKopConfig }) => (
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the letterhead's maker escapes every text in it
  <header dangerouslySetInnerHTML={{ __html: generateMasterKopHtml(of, options) }} />
);
