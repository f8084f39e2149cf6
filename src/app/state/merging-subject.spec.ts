import { MergingSubject } from './merging-subject';

interface Stage {
  userId: number | null;
  step: { name: string; tries?: number } | null;
}

describe('MergingSubject', () => {
  const defaults: Stage = { userId: null, step: { name: 'none', tries: 0 } };
  let stage: MergingSubject<Stage>;
  beforeEach(() => (stage = new MergingSubject(defaults)));

  it('changes only the fields that it is given, each as a whole', () => {
    stage.next({ userId: 7 });
    stage.next({ step: { name: 'phone' } });
    expect(stage.value).toEqual({ userId: 7, step: { name: 'phone' } });
    stage.next({ step: null });
    expect(stage.value).toEqual({ userId: 7, step: null });
  });

  it('starts again from its defaults once it has been emptied', () => {
    stage.next({ userId: 7, step: null });
    stage.clear();
    expect(stage.value).toBeNull();
    stage.next({ userId: 8 });
    expect(stage.value).toEqual({ ...defaults, userId: 8 });
  });

  it('tells everybody of a change and of the answer to it in their order', () => {
    const seen: unknown[] = [];
    stage.subscribe((value) => {
      if (value?.userId === 7) {
        stage.next({ userId: 8 });
        expect(stage.value?.userId).toBe(8);
        stage.next({ step: null });
      }
    });
    stage.subscribe((value) => seen.push([value?.userId, value?.step?.name]));
    stage.next({ userId: 7 });

    expect(seen).toEqual([
      [null, 'none'],
      [7, 'none'],
      [8, 'none'],
      [8, undefined],
    ]);
  });
});
