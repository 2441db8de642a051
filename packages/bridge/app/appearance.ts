/** What the user chose in the window, and what it shows by that: the program's other windows look the same. */
export interface Appearance {
  theme: 'light' | 'dark' | 'system';
  scheme: 'light' | 'dark';
}

export function isAppearance(value: unknown): value is Appearance {
  const { theme, scheme } = (value ?? {}) as Partial<Appearance>;
  const isScheme = (name: unknown) => name === 'light' || name === 'dark';
  return isScheme(scheme) && (theme === 'system' || isScheme(theme));
}
