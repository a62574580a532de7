/** Tables of a report card: fixed columns, so that all cards of a class share one grid. */
export const table = 'w-full table-fixed border-collapse';
export const head =
  'break-words border-[0.5pt] border-black bg-[#f1f5f9] px-[0.8mm] py-[0.8mm] text-center font-bold text-[8.5pt] leading-[10pt]';
/** Without its room above and below, which each table sets. */
export const cell = 'break-words border-[0.5pt] border-black px-[1.2mm] align-middle';
/** Over a table, and never the last line of a sheet. */
export const heading = 'mt-[2mm] mb-[0.8mm] break-after-avoid font-bold text-[10pt]';
