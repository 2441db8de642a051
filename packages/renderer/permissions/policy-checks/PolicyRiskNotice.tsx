/*
 * Shows two independent findings about a policy's text: placeholders still in it, and statements
 * that let everybody in. Both are computed anew from `text` on each render, so the component keeps
 * no state and can follow a text while it is being typed.
 */
import { Fragment } from 'react';
import { InlineNotice } from '../../ui/index.ts';
import { findPolicyPlaceholders } from './policyPlaceholders.ts';
import { publicStatementWarnings } from './publicStatementWarnings.ts';

/** Tells what is left of a template in a policy, and whom it lets in that nobody knows. */
export function PolicyRiskNotice({ text }: { text: string }) {
  // Each placeholder comes back once, however often it stands in the text, so it can serve as its
  // own key below.
  const placeholders = findPolicyPlaceholders(text);
  const warnings = publicStatementWarnings(text);
  // Without this, an empty grid would stay in the page when there is nothing to tell.
  if (!placeholders.length && !warnings.length) return null;
  return (
    <div data-testid="policy-risk-notice" className="grid gap-2">
      {placeholders.length > 0 && (
        <InlineNotice variant="warning" title="Placeholders to replace">
          This policy still contains{' '}
          {placeholders.map((placeholder, index) => (
            <Fragment key={placeholder}>
              {index > 0 && ', '}
              <code className="font-mono text-code">{placeholder}</code>
            </Fragment>
          ))}
          . Replace {placeholders.length > 1 ? 'them' : 'it'} with real values; saving is blocked until then.
        </InlineNotice>
      )}
      {warnings.length > 0 && (
        <InlineNotice variant="danger" title="Public access">
          <ul className="mt-1 grid list-disc gap-1 pl-4">
            {warnings.map((warning) => (
              <li key={warning}>{warning}</li>
            ))}
          </ul>
        </InlineNotice>
      )}
    </div>
  );
}
