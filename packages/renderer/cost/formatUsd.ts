/** An amount in dollars, with four decimals where cents would say nothing. */
export function formatUsd(amount: number): string {
  if (amount === 0) return '$0.00';
  if (amount < 0.0001) return '<$0.0001';
  return inDollars(amount, amount < 0.01 ? 4 : 2);
}

/** An upper limit in dollars: rounded up, so that the text never promises less than it may cost. */
export function formatUsdCeiling(amount: number): string {
  if (!(amount > 0)) return '$0.00';
  if (amount < 0.0001) return '<$0.0001';
  const decimals = amount < 0.01 ? 4 : 2;
  const units = 10 ** decimals;
  // The little that is taken off is what binary fractions add by themselves.
  return inDollars(Math.ceil(amount * units - 1e-9) / units, decimals);
}

/** An estimate in dollars, never less than it may be, in words also where there is no price. */
export function formatUsdEstimate(usd: number | undefined): string {
  if (usd === undefined) return 'price unavailable';
  return usd === 0 ? '$0' : formatUsdCeiling(usd);
}

/** An amount in dollars, in full: four to six decimals where cents would say nothing. */
export function formatPropertiesUsd(amount: number): string {
  if (amount > 0 && amount < 0.000001) return '<$0.000001';
  return amount > 0 && amount < 0.01 ? inDollars(amount, 4, 6) : inDollars(amount, 2);
}

/** An amount in dollars that may be below zero, as savings are. */
export function formatLifecycleUsd(amount: number): string {
  if (amount === 0) return inDollars(0, 4);
  return `${amount < 0 ? '−' : ''}${formatUsd(Math.abs(amount))}`;
}

function inDollars(amount: number, least: number, most = least): string {
  const digits = { minimumFractionDigits: least, maximumFractionDigits: most };
  return `$${amount.toLocaleString('en-US', digits)}`;
}
