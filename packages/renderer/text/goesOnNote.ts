/** Stands beside the progress of work that a dialog has begun. */
export const goesOnNote = 'This goes on when you close the dialog. You are told when it is done.';
