/*
 * Compares the forecast with a monthly limit that is kept in the browser's local storage. The
 * typed text and the saved limit are separate states, so typing changes nothing in the comparison
 * until it is saved.
 */
import { useState } from 'react';
import { Button, mergeClassNames, Progress, TextField } from '../../ui/index.ts';
import { formatCostAmount } from './formatCosts.ts';
import { readGuardrail, saveGuardrail, toGuardrail } from './guardrail.ts';

/** How much of what the user wants to spend in a month the forecast uses. */
export function Guardrail({ forecast }: { forecast: number }) {
  // Passed as a function, so storage is read at the first render only.
  const [limit, setLimit] = useState(readGuardrail);
  const [typed, setTyped] = useState(`${limit ?? ''}`);
  const next = toGuardrail(typed);
  // Stays undefined without a limit; a saved one is above zero, so the division holds. A forecast
  // of 300 against 250 gives 120.
  const used = limit && Math.round((100 * forecast) / limit);
  const save = () => {
    // Empty text, zero and negative numbers all parse to undefined and are not stored.
    if (!next) return;
    saveGuardrail(next);
    setLimit(next);
  };
  return (
    <div className="grid gap-2">
      <div className="flex items-end gap-2">
        <TextField
          label="Local monthly guardrail (USD)"
          type="number"
          min={0.01}
          step={1}
          value={typed}
          onChange={setTyped}
        />
        <Button variant="outline" disabled={!next} onClick={save}>
          Save guardrail
        </Button>
      </div>
      {limit !== undefined && used !== undefined && (
        <>
          <Progress
            aria-label={`Forecast uses ${used} percent of local guardrail`}
            value={used}
            variant={used > 100 ? 'danger' : 'default'}
          />
          <p className={mergeClassNames('text-xs', used > 100 ? 'text-danger' : 'text-muted')}>
            {formatCostAmount(forecast)} forecast against {formatCostAmount(limit)} local guardrail ({used}%).
            This is an in-app alert, not an AWS Budget.
          </p>
        </>
      )}
    </div>
  );
}
