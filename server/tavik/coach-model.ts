/** The language model that the operator has named. */
export interface CoachModel {
  /** Takes a POST with `model` and `messages`, and answers with `choices[0].message.content`. */
  url: string;
  name?: string | undefined;
  key?: string | undefined;
}
