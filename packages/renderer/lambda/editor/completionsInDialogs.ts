import { closeCompletion } from '@codemirror/autocomplete';
import { tooltips, ViewPlugin } from '@codemirror/view';

/** The dialog has taken the key by then, so as not to close with the list, and an editor by itself ignores taken keys. */
const endByEscape = ViewPlugin.define((view) => {
  const end = ({ key }: KeyboardEvent) => {
    if (key === 'Escape') closeCompletion(view);
  };
  view.dom.addEventListener('keydown', end);
  return { destroy: () => view.dom.removeEventListener('keydown', end) };
});

/** The body of a dialog cuts off what reaches beyond it. There the list opens above the line. */
const staysInSight = tooltips({
  tooltipSpace: ({ dom }) =>
    (dom.closest('[data-slot=dialog-body]') ?? document.documentElement).getBoundingClientRect(),
});

/** Lets a list of completions open and end in a dialog as it does elsewhere. */
export const completionsInDialogs = [endByEscape, staysInSight];
