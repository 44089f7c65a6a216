/** Whether an address holds its content itself. Browsers overlook capitals, blanks before it and line ends inside. */
export const isDataAddress = (url: string): boolean =>
  /^[\0-\x20]*d[\t\n\r]*a[\t\n\r]*t[\t\n\r]*a[\t\n\r]*:/i.test(url);
