import { Subject } from 'rxjs';

/** The server has, or may have, a change of which nobody here has heard: what was sent again, or got no answer. */
export const unseenChange = new Subject<void>();
