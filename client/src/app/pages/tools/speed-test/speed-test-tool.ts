/*
 * Shows the speed test and turns its score into an icon and a message. Both are computed from the
 * score in the tool, by separate scales.
 */
import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  type ElementRef,
  viewChild,
} from '@angular/core';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { openTool } from '../frame/tool-memory';
import { type Level, SpeedTest } from './speed-test';

/**
 * From the highest bound down, as the first one reached wins. The last bound must stay 0, so that
 * every score finds a message.
 */
const MESSAGES: [least: number, icon: string, text: string][] = [
  [25, 'streak', 'فوق‌العاده! شما یک محاسبه‌گر سریع هستید!'],
  [15, 'star', 'عالی! تمرین بیشتر شما را به قهرمان تبدیل می‌کند.'],
  [8, 'thumbs-up', 'خوب! با تمرین سرعتتان بیشتر می‌شود.'],
  [0, 'books', 'ادامه بدهید! مشق بیشتر کنید.'],
];

@Component({
  selector: 'speed-test-tool',
  imports: [Fa, Icon, UiButton],
  templateUrl: './speed-test-tool.html',
  styleUrls: ['../frame/tool.css', './speed-test-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SpeedTestTool {
  protected readonly tool = openTool(SpeedTest);
  protected readonly levels: { id: Level; label: string }[] = [
    { id: 'easy', label: 'آسان' },
    { id: 'medium', label: 'متوسط' },
    { id: 'hard', label: 'سخت' },
  ];
  /**
   * These bounds are not those of MESSAGES: a score of 12 gives the star here and the message from
   * 8 up.
   */
  protected readonly resultTier = computed(() => {
    const score = this.tool.score();
    return score >= 20 ? 'trophy' : score >= 10 ? 'star' : 'books';
  });
  protected readonly resultMessage = computed(() => MESSAGES.find(([least]) => this.tool.score() >= least)!);
  private readonly answer = viewChild<ElementRef<HTMLElement>>('answer');

  constructor() {
    // Runs again when the `answer` element appears or is replaced; while there is none, nothing is
    // focused.
    afterRenderEffect(() => this.answer()?.nativeElement.focus()); // the clock runs already
  }
}
