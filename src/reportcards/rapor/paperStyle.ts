/**
 * Tables of a report card: fixed columns, so that all cards of a class share one grid. Every line is drawn once, by the
 * cell before it: the phone's PDF would draw shared lines twice.
 */
export const table =
  'w-full table-fixed border-separate border-spacing-0 [&_tr>:first-child]:border-l-[0.5pt] [&_tr+tr>th:first-child]:border-l-0 [&>tbody:first-child>tr:first-child>*]:border-t-[0.5pt] [&>thead>tr:first-child>*]:border-t-[0.5pt]';
export const head =
  'break-words border-r-[0.5pt] border-b-[0.5pt] border-black bg-[#f1f5f9] px-[0.8mm] py-[0.5mm] text-center font-bold text-[8.5pt] leading-[10pt]';
/** Without its room above and below, which each table sets. */
export const cell = 'break-words border-r-[0.5pt] border-b-[0.5pt] border-black px-[1.2mm] align-middle';
/** Over a table, and never the last line of a sheet. */
export const heading = 'mt-(--gap) mb-[0.8mm] break-after-avoid font-bold text-[10pt]';
