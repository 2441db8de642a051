/*
 * Gathers interface settings from localStorage and the browser's language into one flat object.
 * Failed reads and text that does not parse end as null or an empty object, so every stored field
 * is checked before it goes in.
 */
import type { DiagnosticsFlags } from '@corvane/bridge/app/diagnostics.ts';

/** How the interface is set, for the diagnostics text. What cannot be read is left out. */
export function collectDiagnosticsFlags(): DiagnosticsFlags {
  const { mode, useCases, alwaysShow } = storedInterfaceMode();
  const theme = stored('theme');
  return {
    ...(typeof mode === 'string' && { interfaceMode: mode, essentialsMode: mode === 'essentials' }),
    ...(Array.isArray(useCases) && { useCases: joinTexts(useCases) || 'none' }),
    ...(Array.isArray(alwaysShow) && alwaysShow.length > 0 && { alwaysShow: joinTexts(alwaysShow) }),
    ...(theme && { theme: theme.slice(0, 20) }),
    language: navigator.language || 'unknown',
  };
}

function storedInterfaceMode(): Record<string, unknown> {
  try {
    // A stored "null" parses, but reading its state throws, which the catch also turns into {}.
    return JSON.parse(stored('mirelo:interface-mode') ?? '{}').state ?? {};
  } catch {
    return {};
  }
}

function stored(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

function joinTexts(values: unknown[]): string {
  return values.filter((value) => typeof value === 'string').join(',');
}
