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
});
