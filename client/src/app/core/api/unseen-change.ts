import { Subject } from 'rxjs';

/** The server may have a change of which nobody here has heard, as it got no answer. */
export const unseenChange = new Subject<void>();
