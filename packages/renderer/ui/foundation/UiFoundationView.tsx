/*
 * Puts the sections of the reference page below one another under a common heading. Neither the
 * page nor its sections take props, so it can be rendered alone, as its test does, and the
 * sections can be reordered freely.
 */
import { Badge } from '../Badge.tsx';
import { Actions } from './Actions.tsx';
import { Data } from './Data.tsx';
import { Feedback } from './Feedback.tsx';
import { Fields } from './Fields.tsx';
import { Overlays } from './Overlays.tsx';

/** Shows the kit's pieces in their states, away from every account, request and store. */
export function UiFoundationView() {
  // `main` is what scrolls here, and the heading is inside it, so it moves away with the sections.
  return (
    <main className="h-window overflow-y-auto">
      <div className="mx-auto flex max-w-5xl flex-col gap-8 px-6 py-8">
        <header className="flex items-start justify-between gap-6">
          <div>
            <h1 className="font-semibold text-xl">Corvane UI foundation</h1>
            <p className="text-muted">
              Visual state reference for Stage 1 primitives. This view is isolated from application data and
              IPC workflows.
            </p>
          </div>
          <Badge variant="info" className="mt-1.5">
            Reduced-motion safe
          </Badge>
        </header>
        <Actions />
        <Overlays />
        <Fields />
        <Feedback />
        <Data />
      </div>
    </main>
  );
}
