/*
 * Both letterhead forms show kop and report only changed fields.
 */
import type { MasterKopConfig } from '../masterKop';

export interface KopFieldsProps {
  kop: MasterKopConfig;
  onChange(changes: Partial<MasterKopConfig>): void;
}
