const key = 'mirelo:cost-autopilot:monthly-budget-usd';

/** What the user wants to spend in a month at most; nothing without a limit. */
export function readGuardrail(): number | undefined {
  return toGuardrail(localStorage.getItem(key) ?? '');
}

export function saveGuardrail(amount: number): void {
  localStorage.setItem(key, String(amount));
}

/** The amount that was typed, if it can be a limit. */
export function toGuardrail(text: string): number | undefined {
  const amount = Number(text);
  return Number.isFinite(amount) && amount > 0 ? amount : undefined;
}
