/** Calls a driver who may not be looking: by a sound, or by a notification while the app is in the background. */
export abstract class AttentionCall {
  abstract callForAttention(title: string, text: string): void;
}
