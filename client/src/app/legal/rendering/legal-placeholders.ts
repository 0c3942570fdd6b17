import type { LegalFillKey } from '../documents/legal-document';
import { legal } from '../../../../operator.json';

/** Values between square brackets are still to be filled in by whoever runs this system. */
export const legalPlaceholders: Record<LegalFillKey, string> = legal;
