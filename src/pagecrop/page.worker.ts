/*
 * Answers messages with one desk, which keeps the image library between calls.
 */
import { PageDesk } from './page-desk';
import { serve } from './worker-desk';

serve(new PageDesk());
