export type StopMode = 'pause' | 'cancel';
