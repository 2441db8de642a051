/** A process that the windows needed and that ended by itself, with what is known of how. */
export interface GoneHelper {
  type: 'Browser' | 'GPU';
  reason?: string;
  exitCode?: number;
}
