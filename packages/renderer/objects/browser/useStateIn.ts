import { type Dispatch, type SetStateAction, useState } from 'react';

/** State that begins anew in each place, such as a folder. */
export function useStateIn<State>(place: string, initial: State): [State, Dispatch<SetStateAction<State>>] {
  const [state, setState] = useState(initial);
  const [setIn, setSetIn] = useState(place);
  // Before anything is drawn with the state of the place before.
  if (setIn !== place) {
    setSetIn(place);
    setState(initial);
  }
  return [setIn === place ? state : initial, setState];
}
