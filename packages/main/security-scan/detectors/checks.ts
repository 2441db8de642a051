/** Whether a value stands for a secret, as in a manual. */
export function isObviousDummy(value: string): boolean {
  return /EXAMPLE|REDACTED|X{12}/i.test(value);
}

/** Whether digits can be the number of a payment card: its last one is computed from the others. */
export function luhnOk(digits: string): boolean {
  if (!/^\d+$/.test(digits)) return false;
  const sum = Array.from(digits, Number)
    .reverse()
    .reduce((total, digit, index) => total + (index % 2 ? digit * 2 - (digit > 4 ? 9 : 0) : digit), 0);
  return sum > 0 && sum % 10 === 0;
}

/** Whether an address says nothing about anybody: it belongs to a local network or to nobody, or is none at all. */
export function isPrivateOrLocalIPv4(address: string): boolean {
  const [first = 0, second = 0, ...rest] = address.split('.').map(Number);
  if (rest.length !== 2 || ![first, second, ...rest].every((part) => part >= 0 && part <= 255)) return true;
  return (
    [0, 10, 127].includes(first) ||
    first >= 224 ||
    (first === 172 && second >= 16 && second <= 31) ||
    (first === 192 && second === 168) ||
    (first === 169 && second === 254)
  );
}
