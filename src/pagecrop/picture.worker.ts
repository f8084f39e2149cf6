/*
 * Answers messages with one desk, which keeps the opened photograph between calls.
 */
import { PictureDesk } from './picture-desk';
import { serve } from './worker-desk';

serve(new PictureDesk());
