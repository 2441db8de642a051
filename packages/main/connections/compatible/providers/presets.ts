import type { CompatibleProvider } from './provider.ts';

/** Gives the value back, or throws the message when the value is not of that form. */
export function checked(value: string, form: RegExp, message: string): string {
  if (!form.test(value)) throw new Error(message);
  return value;
}

/** The preset of a server that the user runs: they type its address, and a Region if it has one of its own. */
export function selfHosted(defaultRegion: string): CompatibleProvider['preset'] {
  return ({ typed, region }) => ({ endpoint: typed, region: region || defaultRegion, forcePathStyle: true });
}
