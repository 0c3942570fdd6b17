import { DestroyRef, inject, Injectable, Injector, runInInjectionContext } from '@angular/core';

interface Tool {
  /** Runs each time the tool is opened. */
  open?(): void;
  close?(): void;
}

/** Keeps every tool as it was left until the screen is left. */
@Injectable()
export class ToolMemory {
  private readonly injector = inject(Injector);
  private readonly tools = new Map<new () => object, object>();

  get<T extends object>(type: new () => T): T {
    const tool = this.tools.get(type) ?? runInInjectionContext(this.injector, () => new type());
    this.tools.set(type, tool);
    return tool as T;
  }
}

/** For the component that shows a tool: opens it now, and closes it with the component. */
export function openTool<T extends object>(type: new () => T): T {
  const tool: T & Tool = inject(ToolMemory).get(type);
  tool.open?.();
  inject(DestroyRef).onDestroy(() => tool.close?.());
  return tool;
}
