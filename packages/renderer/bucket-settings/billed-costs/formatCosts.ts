/** An amount in its currency, such as "$1,234.50"; with the unit behind it where that is no currency. */
export function formatCostAmount(amount: number, unit = 'USD'): string {
  try {
    const digits = { minimumFractionDigits: 2, maximumFractionDigits: 2 };
    return amount.toLocaleString('en-US', { style: 'currency', currency: unit, ...digits });
  } catch {
    return `${amount.toFixed(2)} ${unit}`;
  }
}

const monthFormat = new Intl.DateTimeFormat('en-US', { month: 'short', year: 'numeric', timeZone: 'UTC' });

/** As in "Dec 2026" for "2026-12-01". */
export function formatCostMonthLabel(start: string): string {
  const [year, month] = start.split('-').map(Number);
  return year && month ? monthFormat.format(Date.UTC(year, month - 1)) : start;
}
