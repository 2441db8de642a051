/*
 * Registers two handlers, one that analyses a typed endpoint and one that builds a provider's
 * preset. Input passes through textOf before use, except the flag and the preset's provider.
 * Errors thrown inside answer come back as a result with success false and a message.
 */
import { compatibleEndpointRequests } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { buildCompatibleProviderPreset } from './buildPreset.ts';
import { detectCompatibleProvider } from './detect.ts';
import {
  normalizeCompatibleEndpoint,
  normalizeCompatibleRegion,
  unresolvedEndpointPlaceholder,
} from './endpoint.ts';

/** Answers the window's questions about a compatible server. Nothing is sent to it. */
export function registerCompatibleEndpoints(requests: RequestRegistry): void {
  registerHandlers(
    requests,
    compatibleEndpointRequests,
  )({
    compatibleEndpointAnalyze: (input) =>
      answer('Invalid compatible endpoint', () => {
        const typed = textOf(input?.endpointUrl, 2048) ?? '';
        // Path style is on unless the input says false outright, so a missing flag means true.
        // This line also goes before the Region: when both are wrong, the user hears of the
        // endpoint.
        const endpoint = normalizeCompatibleEndpoint(typed, input?.forcePathStyle !== false);
        return {
          endpoint,
          region: normalizeCompatibleRegion(textOf(input?.region)),
          placeholder: unresolvedEndpointPlaceholder(typed),
          profile: detectCompatibleProvider(endpoint.endpoint, textOf(input?.provider, 64)),
        };
      }),

    compatibleEndpointBuildPreset: (input) =>
      answer('Invalid provider settings', () =>
        buildCompatibleProviderPreset(input?.provider, textOf(input?.value, 2048), textOf(input?.region, 64)),
      ),
  });
}

/** The beginning of a text from the window, which may have sent anything. */
function textOf(value: unknown, length?: number): string | undefined {
  // Without a length, slice keeps the whole text. A longer one is cut silently, not refused: of
  // 3000 characters with a length of 2048, the first 2048 remain.
  return typeof value === 'string' ? value.slice(0, length) : undefined;
}
