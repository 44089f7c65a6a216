/** True when the work is done in this time, in milliseconds; rejects as it does. */
export async function settledWithin(time: number, work: Promise<unknown>): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const end = new Promise<boolean>((resolve) => {
    timer = setTimeout(() => resolve(false), time);
  });
  return Promise.race([work.then(() => true), end]).finally(() => clearTimeout(timer));
}
