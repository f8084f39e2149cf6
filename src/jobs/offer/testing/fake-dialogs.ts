/*
 * Stands in for a dialog controller in tests: create only returns a handle, present renders the
 * component into the page, and dismiss destroys it. Both share the component reference, which is
 * undefined while nothing is open.
 */
import { ApplicationRef, ComponentRef, createComponent, EnvironmentInjector, Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';

interface DialogOptions {
  readonly component: Type<unknown>;
  readonly componentProps?: Readonly<Record<string, unknown>>;
}

/** Puts dialogs into the page with nothing around them. */
export class FakeDialogs {
  readonly create = async ({ component, componentProps = {} }: DialogOptions) => {
    let content: ComponentRef<unknown> | undefined;
    return {
      style: {},
      async present() {
        content = createComponent(component, { environmentInjector: TestBed.inject(EnvironmentInjector) });
        for (const [name, value] of Object.entries(componentProps)) {
          // Inputs are set before the first change detection below, so required ones have their
          // values when the template reads them.
          content.setInput(name, value);
        }
        document.body.append(content.location.nativeElement as Node);
        TestBed.inject(ApplicationRef).attachView(content.hostView);
        content.changeDetectorRef.detectChanges();
      },
      async dismiss() {
        // Noted before the reference is cleared: a second dismiss finds nothing open and returns
        // false.
        const wasOpen = content !== undefined;
        (content?.location.nativeElement as Element | undefined)?.remove();
        content?.destroy();
        content = undefined;
        return wasOpen;
      },
      remove: () => undefined,
    };
  };
}
