import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';

interface Props extends ObjectAddress {
  /** Brings it into sight with the keyboard in it. */
  isFocused: boolean;
}

/** Hands an object to a program on this computer. The address works until this is unmounted. */
export function LocalObjectProxy(_: Props) {
  return null;
}
