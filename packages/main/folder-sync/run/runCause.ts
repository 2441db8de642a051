/** Why a run begins: those that nobody has asked for are quiet and keep to the profile's hours. */
export type RunCause = 'asked' | 'automatic';
