/** The value when it is a number that can count something, else none. */
export function finiteNonNegative(value: unknown): number | undefined {
  return typeof value === 'number' && Number.isFinite(value) && value >= 0 ? value : undefined;
}

export function bytesToGiB(bytes: number): number {
  return bytes / 1024 ** 3;
}

export function bytesToTiB(bytes: number): number {
  return bytes / 1024 ** 4;
}

/** Bytes in MiB with one decimal. */
export function inMiB(bytes: number): string {
  return (bytes / 1024 ** 2).toFixed(1);
}
