const write = (options: Intl.DateTimeFormatOptions) => {
  const format = new Intl.DateTimeFormat('id-ID', options);
  return (moment: string | Date): string =>
    format.format(typeof moment === 'string' ? new Date(moment) : moment);
};

/** "4 Jan 2027". */
export const shortDay = write({ day: 'numeric', month: 'short', year: 'numeric' });

/** "04 Jan 27". */
export const tinyDay = write({ day: '2-digit', month: 'short', year: '2-digit' });

/** "07.42". */
export const clockOf = write({ hour: '2-digit', minute: '2-digit' });

/** "4 Januari 2027". */
export const longDay = write({ day: 'numeric', month: 'long', year: 'numeric' });

/** "Senin, 4 Januari 2027". */
export const fullDay = write({ weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' });

/** "4 Jan 2027, 07.42". */
export const shortMoment = write({
  day: 'numeric',
  month: 'short',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

/** "04 Jan 2027", as notes in the books carry it. */
export const auditDay = write({ day: '2-digit', month: 'short', year: 'numeric' });

/** "Sen, 4 Jan 2027, 07.42". */
export const entryMoment = write({
  weekday: 'short',
  day: 'numeric',
  month: 'short',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

/** The first and the last moment of a day, as the database compares them: the school's clock is Jakarta's. */
export const dayBounds = (day: string) => [`${day}T00:00:00+07:00`, `${day}T23:59:59.999+07:00`] as const;

/** "04 Januari 2027", as papers are dated. */
export const paperDay = write({ day: '2-digit', month: 'long', year: 'numeric' });

/** "04 Jan 2027, 07.42". */
export const auditMoment = write({
  day: '2-digit',
  month: 'short',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});
